/** Generates the persons who work in the organisation. Most of them have a desk of their own. */

import { type RoomCategory, roomTypes } from './plan/roomTypes.ts'
import { createRandom, type Random } from './random.ts'
import type { Organisation, OrganisationSize, Person, Workspace } from './records.ts'

const firstnames = [
  ...['Astrid', 'Bjørn', 'Camilla', 'Dag', 'Eira', 'Finn', 'Gunnhild', 'Håkon', 'Ingrid', 'Jens', 'Kari', 'Lars'],
  ...['Maja', 'Nils', 'Oda', 'Per', 'Ragnhild', 'Sindre', 'Tuva', 'Ulrik', 'Vilde', 'Yngve', 'Åse', 'Øystein'],
  ...['Aino', 'Eero', 'Elin', 'Göran', 'Kerstin', 'Mikkel', 'Päivi', 'Signe', 'Sven', 'Tove'],
]
const lastnames = [
  ...['Andersen', 'Berg', 'Dahl', 'Eide', 'Fjeld', 'Granlund', 'Haugen', 'Iversen', 'Johansen', 'Kristiansen'],
  ...['Lie', 'Moen', 'Olsen', 'Pedersen', 'Rønning', 'Strand', 'Thorsen', 'Vik', 'Ødegård', 'Åberg'],
  ...['Bergström', 'Ekholm', 'Korhonen', 'Lindqvist', 'Mäkinen', 'Nyman', 'Sandvik', 'Tveit', 'Ulstein'],
]

/**
 * The activities of persons, by the category of their room. In all other rooms, they have one of `officeActivities`.
 */
const activitiesByCategory: Partial<Record<RoomCategory, string[]>> = { Care: ['Care'], Teaching: ['Teaching'] }
/**
 * Applies to rooms whose category is missing from `activitiesByCategory`.
 */
const officeActivities = ['Planning', 'Maintenance', 'Service']

/** Generates a person for most workplaces. The large organisation has exactly 20,000 persons. */
export function generatePersons(size: OrganisationSize, organisation: Organisation): Person[] {
  // The persons' values are drawn from this one generator in sequence. An additional draw, or a
  // different order of draws, therefore changes the data of the persons that follow.
  const random = createRandom('people')
  // Decides for each workplace separately, so a workspace can be partly occupied. About one
  // workplace in five stays empty.
  const occupiedWorkplaces = findWorkplaces(organisation).filter(() => random.boolean(0.8))
  const personCount = size === 'large' ? 20_000 : occupiedWorkplaces.length
  // The lists shrink while persons are generated, so the map must be built anew for each call.
  const freeDeskIds = groupDeskIdsByWorkspace(organisation)
  return Array.from({ length: personCount }, (_, index) => {
    // In the large organisation, the persons go round the workplaces as often as necessary: with
    // 8,000 occupied workplaces, the person at index 8,000 shares the first one again. At least
    // one workplace must be occupied then, as `index % 0` is NaN and finds no workspace.
    const workspace = occupiedWorkplaces[index % occupiedWorkplaces.length]!
    // `shift` takes the desk out of the list, so no two persons get the same one. The result is
    // undefined if the workspace has no desks or they are all taken, and the person then has no
    // components.
    const deskId = freeDeskIds.get(workspace.id)?.shift()
    const { category } = roomTypeOf(organisation, workspace)
    return {
      ...generatePersonalData(index + 1, random),
      activity: random.pick(activitiesByCategory[category] ?? officeActivities),
      organisationId: workspace.organisationIds[0]!,
      workspaceIds: [workspace.id],
      componentIds: deskId === undefined ? [] : [deskId],
    }
  })
}

/** Returns the workspaces that are in use, each as often as it has workplaces. */
function findWorkplaces(organisation: Organisation): Workspace[] {
  // Workspaces without an organisation are left out, so the first organisation id can be read
  // without a check later. A room type with 3 workplaces yields the same workspace object three
  // times, and one with 0 yields nothing.
  return organisation.workspaces
    .filter(({ organisationIds }) => organisationIds.length > 0)
    .flatMap(workspace => Array<Workspace>(roomTypeOf(organisation, workspace).workplaces).fill(workspace))
}

/**
 * A workspace refers to its room by the index in the floor's plan. The plan must therefore already
 * be in `plans`, and its rooms must keep their order once workspaces exist.
 */
function roomTypeOf({ plans }: Organisation, { floorId, room }: Workspace) {
  return roomTypes[plans.get(floorId)!.rooms[room]!.type]
}

/**
 * Keeps the desks of a workspace in the order of the components, which is also the order in which
 * they are handed out. A workspace without desks has no entry. The component type 'Desk' must
 * exist, or reading its id fails.
 */
function groupDeskIdsByWorkspace({ components, componentTypes }: Organisation) {
  const deskType = componentTypes.find(({ name }) => name === 'Desk')!
  const deskIds = new Map<number, number[]>()
  for (const { id, workspaceId, typeId } of components) {
    if (workspaceId === null || typeId !== deskType.id) continue
    deskIds.set(workspaceId, [...(deskIds.get(workspaceId) ?? []), id])
  }
  return deskIds
}

/**
 * The middle name comes from the list of last names and is null for most persons. First and last
 * names can repeat, so the id is part of the e-mail address to make it unique.
 */
function generatePersonalData(id: number, random: Random) {
  const firstname = random.pick(firstnames)
  const lastname = random.pick(lastnames)
  return {
    id,
    uid: `person-${id}`,
    firstname,
    middlename: random.boolean(0.15) ? random.pick(lastnames) : null,
    lastname,
    telephone: `+47 70 ${random.integer(10, 99)} ${random.integer(10, 99)} ${random.integer(10, 99)}`,
    extension: String(random.integer(1000, 9999)),
    email: `${toEmailName(firstname)}.${toEmailName(lastname)}${id}@example.org`,
    category: random.pick(['Employee', 'Employee', 'Consultant']),
    type: random.pick(['Full time', 'Full time', 'Part time']),
  }
}

/** Converts a name to plain letters: "Ødegård" becomes "odegard". */
function toEmailName(name: string) {
  // "Ødegård" becomes "ødegård", then "odegård". NFD splits "å" into "a" and a combining ring, and
  // the last step removes everything but a to z, including the ring. "ø" needs its own replacement
  // because it has no such decomposition and would be removed as a whole.
  return name
    .toLowerCase()
    .replaceAll('ø', 'o')
    .normalize('NFD')
    .replace(/[^a-z]/g, '')
}
