/** The people who work in the organisation, each with a place in one of its rooms. */
import { type Chance, chance } from './chance.ts'
import { roomTypes } from './plan/roomTypes.ts'
import type { Organisation, Person, Workspace } from './records.ts'
import type { Size } from './size.ts'

const firstnames = [
  ...['Astrid', 'Bjørn', 'Camilla', 'Dag', 'Eira', 'Finn', 'Gunnhild', 'Håkon', 'Ingrid', 'Jens', 'Kari', 'Lars'],
  ...['Maja', 'Nils', 'Oda', 'Per', 'Ragnhild', 'Sindre', 'Tuva', 'Ulrik', 'Vilde', 'Yngve', 'Åse', 'Øystein'],
  ...['Aino', 'Eero', 'Elin', 'Göran', 'Kerstin', 'Mikkel', 'Päivi', 'Signe', 'Sven', 'Tove'],
]
const lastnames = [
  ...['Andersen', 'Berg', 'Dahl', 'Eide', 'Fjeld', 'Granlund', 'Haugen', 'Iversen', 'Johansen', 'Kristiansen'],
  ...['Lie', 'Moen', 'Nygård', 'Olsen', 'Pedersen', 'Rønning', 'Strand', 'Thorsen', 'Vik', 'Ødegård', 'Åberg'],
  ...['Bergström', 'Ekholm', 'Korhonen', 'Lindqvist', 'Mäkinen', 'Nyman', 'Sandvik', 'Tveit', 'Ulstein'],
]

export function describePeople(size: Size, organisation: Organisation): Person[] {
  const luck = chance('people')
  const places = organisation.workspaces.flatMap(workspace => {
    const room = organisation.plans.get(workspace.floorId)!.rooms[workspace.room]!
    return Array.from({ length: luck.whole(0, roomTypes[room.type].places) }, () => workspace)
  })
  const desks = desksByWorkspace(organisation)
  const count = size === 'large' ? 20_000 : 600
  return Array.from({ length: count }, (_, index) => {
    const workspace = places[index % places.length]!
    const desk = desks.get(workspace.id)?.shift()
    return newPerson(index + 1, workspace, desk, luck)
  })
}

function desksByWorkspace({ components, componentTypes }: Organisation) {
  const desk = componentTypes.find(({ name }) => name === 'Desk')!
  const desks = new Map<number, number[]>()
  for (const { id, workspaceId, typeId } of components) {
    if (workspaceId === null || typeId !== desk.id) continue
    const list = desks.get(workspaceId)
    if (list) list.push(id)
    else desks.set(workspaceId, [id])
  }
  return desks
}

function newPerson(id: number, workspace: Workspace, desk: number | undefined, luck: Chance): Person {
  return {
    id,
    uid: `person-${id}`,
    firstname: luck.pick(firstnames),
    middlename: luck.happens(0.15) ? luck.pick(firstnames) : null,
    lastname: luck.pick(lastnames),
    telephone: `+47 70 ${luck.whole(10, 99)} ${luck.whole(10, 99)} ${luck.whole(10, 99)}`,
    extension: String(luck.whole(1000, 9999)),
    email: `person${id}@example.org`,
    category: luck.pick(['Employee', 'Employee', 'Consultant']),
    type: luck.pick(['Full time', 'Full time', 'Part time']),
    activity: luck.pick(['Planning', 'Maintenance', 'Care', 'Teaching', 'Service']),
    organisationId: workspace.ownerId,
    workspaceIds: [workspace.id],
    componentIds: desk ? [desk] : [],
  }
}
