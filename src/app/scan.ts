/** The barcode scan: a code names one entity of the organisation's data, which opens as if the user had chosen it. */
import type { RequestEvents } from '../catalogue/requestEvents.ts'
import { deferred } from '../core/deferred.ts'
import { bridge } from '../platform/bridge.ts'
import { buildSettings } from '../platform/buildSettings.ts'
import { goOnWith, startChoice } from './choices.ts'
import { dataSources } from './dataSources.ts'
import { profile } from './generations.ts'
import {
  selectBuilding,
  selectComponent,
  selectFloor,
  selectOrganisation,
  selectPerson,
  selectWorkspace,
} from './select.ts'

type Entity = { id: number }
type LookUp = (uid: string, query: undefined, onSuccess: (entity?: Entity) => void, events: RequestEvents) => void

const { building, component, floor, organisation, person, workspace } = dataSources

/** How each kind of entity is looked up and opened, by the end of its class name on the server. */
const kinds: Record<string, [lookUp: LookUp, open: (id: number) => void]> = {
  'building.Building': [building.uid.get, id => selectBuilding(id)],
  'person.Person': [person.uid.get, selectPerson],
  'workspace.Workspace': [workspace.uid.get, id => selectWorkspace(id, profile.floorPage === 'floor')],
  'floor.Floor': [floor.uid.get, id => selectFloor(id)],
  'organisation.Organisation': [organisation.uid.get, selectOrganisation],
  'component.Component': [component.uid.get, selectComponent],
}

/** Starts the scanner. A scan that names nothing known ends silently. */
export function scanBarcode(): void {
  bridge()?.scanBarcode(openScanned, () => {})
}

function openScanned(text: string): void {
  const { entityClassName, entityUid } = readPayload(text)
  const prefix = `${buildSettings.serverEntityPackage}.`
  if (typeof entityClassName !== 'string' || !entityClassName.startsWith(prefix)) return
  const kind = entityClassName.slice(prefix.length)
  if (!Object.hasOwn(kinds, kind)) return
  const [lookUp, open] = kinds[kind]!
  const found = deferred<Entity | undefined>()
  // The server knows nothing of that name.
  const onNotFound = () => found.succeed(undefined)
  lookUp(String(entityUid), undefined, found.succeed, { onNotFound, onAnyError: found.fail })
  const show = (entity?: Entity) => {
    if (entity) open(entity.id)
  }
  goOnWith(startChoice(), found.result, show, () => openScanned(text))
}

function readPayload(text: string): { entityClassName?: unknown; entityUid?: unknown } {
  try {
    return Object(JSON.parse(text))
  } catch {
    return {}
  }
}
