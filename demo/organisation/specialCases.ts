/** Adds unusual records like those of real organisations: empty fields, strange names, and uids that need escaping. */

import type { FurnitureType } from './plan/furniture.ts'
import type { RoomType } from './plan/roomTypes.ts'
import {
  allClassifications,
  type Building,
  type Component,
  type Floor,
  idFieldOf,
  type Organisation,
  type SymbolTransform,
  type Workspace,
} from './records.ts'

/**
 * Changes the given organisation in place. The steps find their rows by name or list position, so
 * the generated data must contain those buildings, floors and types. A missing one usually ends in
 * a TypeError rather than a skipped case.
 */
export function addSpecialCases(organisation: Organisation) {
  setUnusualBuildingFields(organisation)
  addScriptsToDrawing(organisation)
  removeClassifications(organisation)
  setUnusualWorkspaceFields(organisation)
  setUnusualComponentFields(organisation)
  setUnusualPersonFields(organisation)
  addLargeWorkspaceId(organisation)
  addPointersToScreens(organisation)
  transformDeskSymbols(organisation)
}

/**
 * The `!` only satisfies the compiler. For an unknown name, the result is undefined, and the
 * caller fails when it uses a property.
 */
function findBuilding({ buildings }: Organisation, name: string): Building {
  return buildings.find(building => building.name === name)!
}

/**
 * Compares the building's id too, because several buildings have a floor called "Floor 1".
 */
function findFloor(organisation: Organisation, buildingName: string, floorName: string): Floor {
  const building = findBuilding(organisation, buildingName)
  return organisation.floors.find(({ buildingId, name }) => buildingId === building.id && name === floorName)!
}

/**
 * The array is new, but its workspaces are the organisation's own objects, so changes to them
 * reach the organisation.
 */
function workspacesOn({ workspaces }: Organisation, floor: Floor): Workspace[] {
  return workspaces.filter(({ floorId }) => floorId === floor.id)
}

/**
 * Searches all floors and keeps the order of `components`, so index 0 is the first match in the
 * whole organisation.
 */
function componentsOfType({ components, componentTypes }: Organisation, type: FurnitureType): Component[] {
  const componentType = componentTypes.find(({ name }) => name === type)!
  return components.filter(({ typeId }) => typeId === componentType.id)
}

function setUnusualBuildingFields(organisation: Organisation) {
  // Only the uid changes. Later steps still find this building by its name.
  findBuilding(organisation, 'Old Boathouse').uid = 'boathouse/old 1'
  const library = findBuilding(organisation, 'Travelling Library')
  library.geoLocation = null
  // Removes the building from every navigation, while its row stays in `buildings`.
  organisation.buildingPlacements = organisation.buildingPlacements.filter(
    ({ buildingId }) => buildingId !== library.id,
  )
  organisation.folders.find(({ name }) => name === 'Harbour')!.popularName = 'Brygga <b>A&B</b>'
}

/**
 * Adds scripts to a floor's drawing, and an element with an id that the app's own elements have. A script that runs
 * sets `window.ranFromDrawing`, so that tests can detect it.
 */
function addScriptsToDrawing(organisation: Organisation) {
  // The value has single quotes because the result is also put into attributes with double quotes:
  // `script('onload')` gives `window.ranFromDrawing='onload'`.
  const script = (name: string) => `window.ranFromDrawing='${name}'`
  const floor = findFloor(organisation, 'Old Boathouse', 'Floor 1')
  // Each way to run a script sets its own name, so the value tells which one ran last.
  organisation.plans.get(floor.id)!.untrustedSvg = `<script>${script('script')}</script>
<g id="wsFillTypeGridBlock" onload="${script('onload')}"><image xlink:href="nothing" onerror="${script('onerror')}"/></g>
<foreignObject width="5" height="5"><img xmlns="http://www.w3.org/1999/xhtml" src="nothing" onerror="${script('img')}"/></foreignObject>
<a xlink:href="javascript:${script('link')}"><path d="M0 0L5 0L5 -5L0 -5Z" fill="none" pointer-events="none"/></a>`
}

function removeClassifications(organisation: Organisation) {
  const floor = findFloor(organisation, 'Old Boathouse', 'Floor 1')
  for (const workspace of workspacesOn(organisation, floor)) {
    // `workspacerentalstatus`, for example, clears `rentalStatusId`. The extra cleaning services
    // are a list outside these classifications, so they are emptied separately.
    for (const classification of allClassifications) workspace[idFieldOf(classification)] = null
    workspace.extraCleaningServiceTypeIds = []
  }
}

function setUnusualWorkspaceFields(organisation: Organisation) {
  const workspaces = workspacesOn(organisation, findFloor(organisation, 'Fjordvik Town Hall', 'Floor 1'))
  // Translates the type's name into its id, then takes the first such workspace on this floor. The
  // floor needs at least one of each type requested below.
  const firstOfType = (type: RoomType) => {
    const workspaceType = organisation.classifications.workspacetype.find(({ name }) => name === type)!
    return workspaces.find(({ typeId }) => typeId === workspaceType.id)!
  }
  const stairs = firstOfType('Stairs')
  const lift = firstOfType('Lift')
  const meetingRoom = firstOfType('Meeting room')
  const office = firstOfType('Office')
  // `Object.assign` keeps the fields that aren't listed, so the lift below still has its
  // `netarea`. The compiler doesn't compare these names with `Workspace`: a misspelt one would
  // become an extra field.
  Object.assign(stairs, { grossarea: null, netarea: null, ownerId: null, organisationIds: [] })
  Object.assign(lift, { grossarea: null, ownerId: null, statusId: null })
  Object.assign(meetingRoom, { popularName: "<b>Søn & Far's</b> 100% {0}", extraCleaningServiceTypeIds: [1, 2] })
  // Unescaped in a URL, this uid would be split at the slash and the question mark.
  Object.assign(office, { uid: 'room/5?x=1 a', extraCleaningServiceTypeIds: [2] })
}

function setUnusualComponentFields(organisation: Organisation) {
  componentsOfType(organisation, 'Fire extinguisher')[0]!.workspaceId = null
  componentsOfType(organisation, 'Toilet')[0]!.name = null
  componentsOfType(organisation, 'Washbasin')[0]!.uid = 'basin/4?a=1%'
  const [firstDesk, secondDesk] = componentsOfType(organisation, 'Desk')
  firstDesk!.attributes = [{ name: 'Workstation-ID', value: ' ' }]
  // Adds to the desk's existing attributes, whereas the first desk's list is replaced.
  secondDesk!.attributes.push({ name: 'Colour <b>', value: 'Blue & white' }, { name: 'Bought', value: '' })
  secondDesk!.organisationId = 1
}

/**
 * Takes people by position, so the list needs at least four.
 */
function setUnusualPersonFields({ persons }: Organisation) {
  const completePerson = persons[0]!
  const unplacedPerson = persons[1]!
  const incompletePerson = persons[2]!
  const personWithMarkup = persons[3]!
  Object.assign(completePerson, {
    firstname: 'Kari',
    middlename: 'Åse',
    lastname: 'Nygård',
    email: 'kari.nygard@example.org',
  })
  Object.assign(unplacedPerson, { organisationId: null, workspaceIds: [], componentIds: [] })
  // Mixes different kinds of empty value. The extension 0 is a real value, but a plain truthiness
  // check treats it as missing.
  Object.assign(incompletePerson, { middlename: '', telephone: '', extension: 0, email: null, activity: null })
  // A deleted field is left out of JSON, unlike one that is null.
  delete incompletePerson.category
  delete incompletePerson.type
  Object.assign(personWithMarkup, {
    uid: 'person/4?',
    firstname: "Per <b>O'Neill</b>",
    middlename: null,
    lastname: 'Sand & Vik 50%',
    email: "per.o'neill@example.org",
  })
  // Both people now share the last one's workspaces: [4] and [9] would become [4, 9] here, while
  // the other list stays [9].
  completePerson.workspaceIds = [...completePerson.workspaceIds, ...personWithMarkup.workspaceIds]
}

/** Gives a workspace an id that doesn't fit into 16 bits, and changes all references to it. */
function addLargeWorkspaceId(organisation: Organisation) {
  const floor = findFloor(organisation, 'Harbour Tower', 'Floor 1')
  const workspace = workspacesOn(organisation, floor).at(-1)!
  const oldId = workspace.id
  // If the last id is 500, the new one is 500 + 65536 = 66036. It is unique as long as no other id
  // is that high.
  const newId = organisation.workspaces.at(-1)!.id + 2 ** 16
  workspace.id = newId
  for (const component of organisation.components) {
    if (component.workspaceId === oldId) component.workspaceId = newId
  }
  for (const person of organisation.persons) {
    // With the old id 500, [12, 500] becomes [12, 66036].
    person.workspaceIds = person.workspaceIds.map(id => (id === oldId ? newId : id))
  }
}

/** Adds a sign above each screen on a floor of the school. */
function addPointersToScreens(organisation: Organisation) {
  const floorId = findFloor(organisation, 'Solberg School', 'Floor 1').id
  // Replaces any existing pointers. The ids count from 1 after the filter, so they have no gaps.
  organisation.pointers = componentsOfType(organisation, 'Screen')
    .filter(screen => screen.floorId === floorId)
    .map((screen, index) => ({ id: index + 1, floorId, componentId: screen.id }))
}

/** Mirrors, scales and moves the symbols of the first desks on an office floor. */
function transformDeskSymbols(organisation: Organisation) {
  const floorId = findFloor(organisation, 'Fjordvik Town Hall', 'Floor 1').id
  const desks = componentsOfType(organisation, 'Desk').filter(desk => desk.floorId === floorId)
  // Covers mirroring, scaling and moving separately, then mirroring together with a move, where
  // the order matters: mirroring after the move would turn 0.4 into -0.4.
  const transforms: Partial<SymbolTransform>[] = [
    { flipX: true },
    { flipY: true },
    { flipX: true, flipY: true },
    { scaleX: 0.8, scaleY: 0.9 },
    { transX: 0.8, transY: -0.4 },
    { flipY: true, transX: 0.8, transY: 0.4 },
  ]
  // Desk and transform are matched by index, so the floor needs at least as many desks as there
  // are transforms.
  transforms.forEach((transform, index) => {
    desks[index]!.placing = transform
  })
}
