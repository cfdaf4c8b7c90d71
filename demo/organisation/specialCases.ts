/** The odd records that every real organisation has as well: empty fields, strange names, uids that need care. */
import type { FurnitureType } from './plan/furniture.ts'
import type { RoomType } from './plan/roomTypes.ts'
import { classifications, type Organisation, type Placing, type Workspace } from './records.ts'

export function addSpecialCases(organisation: Organisation) {
  oddBuildings(organisation)
  oddDrawing(organisation)
  oddWorkspaces(organisation)
  oddComponents(organisation)
  oddPeople(organisation)
  farWorkspaceId(organisation)
  pointToScreens(organisation)
  oddPlacings(organisation)
}

function buildingNamed({ buildings }: Organisation, name: string) {
  return buildings.find(building => building.name === name)!
}

function workspacesOf(organisation: Organisation, buildingName: string, floorName: string): Workspace[] {
  const { id } = buildingNamed(organisation, buildingName)
  const floor = organisation.floors.find(({ buildingId, name }) => buildingId === id && name === floorName)!
  return organisation.workspaces.filter(({ floorId }) => floorId === floor.id)
}

function oddBuildings(organisation: Organisation) {
  buildingNamed(organisation, 'Old Boathouse').uid = 'boathouse/old 1'
  const library = buildingNamed(organisation, 'Travelling Library')
  library.geoLocation = null
  organisation.buildingPlaces = organisation.buildingPlaces.filter(({ buildingId }) => buildingId !== library.id)
  organisation.folders.find(({ name }) => name === 'Harbour')!.popularName = 'Brygga <b>A&B</b>'
}

/** A drawing that tries to run as a program in the page that shows it, and to be taken for a part of that page. */
function oddDrawing(organisation: Organisation) {
  const boathouse = buildingNamed(organisation, 'Old Boathouse')
  const mark = (name: string) => `window.ranFromDrawing='${name}'`
  for (const { id, buildingId } of organisation.floors) {
    if (buildingId !== boathouse.id) continue
    organisation.plans.get(id)!.foreignMarkup = `<script>${mark('script')}</script>
<g id="wsFillTypeGridBlock" onload="${mark('onload')}"><image xlink:href="nothing" onerror="${mark('onerror')}"/></g>
<foreignObject width="5" height="5"><img xmlns="http://www.w3.org/1999/xhtml" src="nothing" onerror="${mark('img')}"/></foreignObject>
<a xlink:href="javascript:${mark('link')}"><path d="M0 0L5 0L5 -5L0 -5Z" fill="none" pointer-events="none"/></a>`
  }
}

function oddWorkspaces(organisation: Organisation) {
  // nothing on the boathouse's floor is classified
  for (const workspace of workspacesOf(organisation, 'Old Boathouse', 'Floor 1')) {
    for (const stem of Object.values(classifications)) workspace[`${stem}Id`] = null
    workspace.extraCleaningServiceTypeIds = []
  }
  const floor = workspacesOf(organisation, 'Fjordvik Town Hall', 'Floor 1')
  const ofType = (type: RoomType) => {
    const { id } = organisation.classifications.workspacetype.find(({ name }) => name === type)!
    return floor.filter(({ typeId }) => typeId === id)
  }
  const [stairs] = ofType('Stairs')
  const [lift] = ofType('Lift')
  const [meetingRoom] = ofType('Meeting room')
  const [office] = ofType('Office')
  Object.assign(stairs!, { grossarea: null, netarea: null, ownerId: null, organisationIds: [] })
  Object.assign(lift!, { grossarea: null, ownerId: null, statusId: null })
  Object.assign(meetingRoom!, { popularName: "<b>Søn & Far's</b> 100% {0}", extraCleaningServiceTypeIds: [1, 2] })
  Object.assign(office!, { uid: 'room/5?x=1 a', extraCleaningServiceTypeIds: [2] })
}

function oddComponents({ components, componentTypes }: Organisation) {
  const ofType = (type: FurnitureType) => {
    const { id } = componentTypes.find(({ name }) => name === type)!
    return components.filter(({ typeId }) => typeId === id)
  }
  ofType('Fire extinguisher')[0]!.workspaceId = null
  ofType('Toilet')[0]!.name = null
  ofType('Washbasin')[0]!.uid = 'basin/4?a=1%'
  const [blank, long] = ofType('Desk')
  blank!.attributes = [{ name: 'Workstation-ID', value: ' ' }]
  long!.attributes.push({ name: 'Colour <b>', value: 'Blue & white' }, { name: 'Bought', value: '' })
  long!.organisationId = 1
}

function oddPeople({ persons }: Organisation) {
  const [whole, alone, sparse, strange] = persons
  Object.assign(whole!, {
    firstname: 'Kari',
    middlename: 'Åse',
    lastname: 'Nygård',
    email: 'kari.nygard@example.org',
  })
  Object.assign(alone!, { organisationId: null, workspaceIds: [], componentIds: [] })
  Object.assign(sparse!, { middlename: '', telephone: '', extension: 0, email: null, activity: null })
  delete sparse!.category
  delete sparse!.type
  Object.assign(strange!, {
    uid: 'person/4?',
    firstname: "Per <b>O'Neill</b>",
    middlename: null,
    lastname: 'Sand & Vik 50%',
    email: "per.o'neill@example.org",
  })
  whole!.workspaceIds = [...whole!.workspaceIds, ...strange!.workspaceIds]
}

/** More than two bytes can count: an id is a whole number of any size. */
function farWorkspaceId(organisation: Organisation) {
  const workspace = workspacesOf(organisation, 'Harbour Tower', 'Floor 1').at(-1)!
  const { id } = workspace
  workspace.id = organisation.workspaces.at(-1)!.id + 65_536
  for (const component of organisation.components) {
    if (component.workspaceId === id) component.workspaceId = workspace.id
  }
  for (const person of organisation.persons) {
    person.workspaceIds = person.workspaceIds.map(own => (own === id ? workspace.id : own))
  }
}

function pointToScreens(organisation: Organisation) {
  const [{ floorId }] = workspacesOf(organisation, 'Solberg School', 'Floor 1') as [Workspace]
  const screen = organisation.componentTypes.find(({ name }) => name === 'Screen')!
  const screens = organisation.components.filter(({ typeId, floorId: on }) => typeId === screen.id && on === floorId)
  organisation.pointers = screens.map(({ id }, index) => ({ id: index + 1, floorId, componentId: id }))
}

/** The first desks of an office floor are placed in every way that a symbol can be. */
function oddPlacings(organisation: Organisation) {
  const [{ floorId }] = workspacesOf(organisation, 'Fjordvik Town Hall', 'Floor 1') as [Workspace]
  const desk = organisation.componentTypes.find(({ name }) => name === 'Desk')!
  const desks = organisation.components.filter(({ typeId, floorId: on }) => typeId === desk.id && on === floorId)
  const placings: Partial<Placing>[] = [
    { flipX: true },
    { flipY: true },
    { flipX: true, flipY: true },
    { scaleX: 0.8, scaleY: 0.9 },
    { transX: 0.8, transY: -0.4 },
    { flipY: true, transX: 0.8, transY: 0.4 },
  ]
  for (const [index, placing] of placings.entries()) desks[index]!.placing = placing
}
