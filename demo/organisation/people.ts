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
const activities = ['Planning', 'Maintenance', 'Care', 'Teaching', 'Service']

function newPerson(id: number, luck: Chance): Person {
  const firstname = luck.pick(firstnames)
  const lastname = luck.pick(lastnames)
  return {
    id,
    uid: `person-${id}`,
    firstname,
    middlename: luck.happens(0.15) ? luck.pick(firstnames) : null,
    lastname,
    telephone: `+47 70 ${luck.whole(10, 99)} ${luck.whole(10, 99)} ${luck.whole(10, 99)}`,
    extension: String(luck.whole(1000, 9999)),
    email: `person${id}@example.org`,
    category: luck.pick(['Employee', 'Employee', 'Consultant']),
    type: luck.pick(['Full time', 'Full time', 'Part time']),
    activity: luck.pick(activities),
    organisationId: null,
    workspaceIds: [],
    componentIds: [],
  }
}

export function describePeople(size: Size, { workspaces, plans, components }: Organisation): Person[] {
  const luck = chance('people')
  const places = workspaces.flatMap(workspace => {
    const room = plans.get(workspace.floorId)!.rooms[workspace.room]!
    const free = luck.whole(0, 9) === 0 ? 0 : roomTypes[room.type].places
    return Array.from({ length: free }, () => workspace)
  })
  const chairs = new Map<number, number[]>()
  for (const { id, workspaceId, typeId } of components) {
    if (workspaceId !== null && typeId === 1) chairs.set(workspaceId, [...(chairs.get(workspaceId) ?? []), id])
  }
  const count = size === 'large' ? 20_000 : 600
  return Array.from({ length: count }, (_, index) => {
    const person = newPerson(index + 1, luck)
    const workspace: Workspace = places[index % places.length]!
    const desk = chairs.get(workspace.id)?.shift()
    person.workspaceIds = [workspace.id]
    person.organisationId = workspace.organisationIds[0] ?? null
    if (desk) person.componentIds = [desk]
    return person
  })
}
