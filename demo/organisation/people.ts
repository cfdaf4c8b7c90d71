/** The people who work in the organisation, each with a place in one of its rooms. */
import { type Chance, chance } from './chance.ts'
import { type RoomCategory, roomTypes } from './plan/roomTypes.ts'
import type { Organisation, Person, Workspace } from './records.ts'
import type { Size } from './size.ts'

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

/** What people do, by the category of the room where they sit. */
const activities: Partial<Record<RoomCategory, string[]>> = { Care: ['Care'], Teaching: ['Teaching'] }
/**
 * The fallback for each room category that has no entry in `activities`.
 */
const officeActivities = ['Planning', 'Maintenance', 'Service']

/**
 * Builds a list of places, in which a workspace occurs once per place, and then turns places into
 * people. The small size gets one person for each place that is kept. The large size gets a fixed
 * number, so it needs at least one place to distribute.
 */
export function describePeople(size: Size, organisation: Organisation): Person[] {
  const luck = chance('people')
  const typeOf = ({ floorId, room }: Workspace) => roomTypes[organisation.plans.get(floorId)!.rooms[room]!.type]
  // A workspace that belongs to no organisation gets no people, which also ensures that
  // `organisationIds[0]` exists below. Each copy of a workspace is kept or dropped by its own
  // draw, so a room with four places can end up with three people.
  const places = organisation.workspaces
    .filter(({ organisationIds }) => organisationIds.length > 0)
    .flatMap(workspace => Array.from({ length: typeOf(workspace).places }, () => workspace))
    .filter(() => luck.happens(0.8))
  // These lists are used up below: `splice(0, 1)` removes the first desk and returns it as an
  // array. No desk is therefore given to two people, and once a list is empty, the next person in
  // that workspace gets `[]`.
  const desks = desksByWorkspace(organisation)
  return Array.from({ length: size === 'large' ? 20_000 : places.length }, (_, index) => {
    // Starts again from the first place when there are more people than places: with 3 places, the
    // person at index 4 gets place 1.
    const workspace = places[index % places.length]!
    return {
      ...newPerson(index + 1, luck),
      activity: luck.pick(activities[typeOf(workspace).category] ?? officeActivities),
      organisationId: workspace.organisationIds[0]!,
      workspaceIds: [workspace.id],
      componentIds: desks.get(workspace.id)?.splice(0, 1) ?? [],
    }
  })
}

function desksByWorkspace({ components, componentTypes }: Organisation) {
  const desk = componentTypes.find(({ name }) => name === 'Desk')!
  const desks = new Map<number, number[]>()
  for (const { id, workspaceId, typeId } of components) {
    // Desks that stand in no workspace can't be assigned to anyone, so they are skipped along with
    // all other furniture.
    if (workspaceId === null || typeId !== desk.id) continue
    const list = desks.get(workspaceId)
    if (list) list.push(id)
    else desks.set(workspaceId, [id])
  }
  return desks
}

/**
 * The id at the end of the e-mail address keeps namesakes apart. A value that is listed twice,
 * such as 'Employee', is twice as likely to be picked.
 */
function newPerson(id: number, luck: Chance) {
  const firstname = luck.pick(firstnames)
  const lastname = luck.pick(lastnames)
  return {
    id,
    uid: `person-${id}`,
    firstname,
    middlename: luck.happens(0.15) ? luck.pick(lastnames) : null,
    lastname,
    telephone: `+47 70 ${luck.whole(10, 99)} ${luck.whole(10, 99)} ${luck.whole(10, 99)}`,
    extension: String(luck.whole(1000, 9999)),
    email: `${inAddress(firstname)}.${inAddress(lastname)}${id}@example.org`,
    category: luck.pick(['Employee', 'Employee', 'Consultant']),
    type: luck.pick(['Full time', 'Full time', 'Part time']),
  }
}

/** A name as e-mail addresses write it: "Ødegård" as "odegard". */
function inAddress(name: string) {
  // The order matters. Lower case comes first because the later steps only handle small letters.
  // "ø" is replaced by hand since NFD doesn't decompose it, whereas "å" becomes "a" and a
  // combining ring, which the last step removes. A letter such as "æ" would be lost entirely.
  return name
    .toLowerCase()
    .replaceAll('ø', 'o')
    .normalize('NFD')
    .replace(/[^a-z]/g, '')
}
