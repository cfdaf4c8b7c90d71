/** Scans barcodes. Each barcode contains the id of a place, a person or another thing, which the app then opens. */
import type { RequestEvents } from '../catalogue/requestEvents.ts'
import { deferred, type Result } from '../core/deferred.ts'
import { bridge } from '../platform/bridge.ts'
import { buildSettings } from '../platform/buildSettings.ts'
import { dataSources } from './dataSources.ts'
import { profile } from './generations.ts'
import { runWhenLoaded, startAction } from './pendingAction.ts'
import {
  selectBuilding,
  selectComponent,
  selectFloor,
  selectOrganisation,
  selectPerson,
  selectWorkspace,
} from './select.ts'

type Entity = { id: number }

interface EntityKind {
  /** The catalogue's operation that finds an entity by the unique id in its barcode. */
  getByUid(uid: string, query: undefined, onSuccess: (entity?: Entity) => void, events: RequestEvents): void
  open(id: number): void
}

const { building, component, floor, organisation, person, workspace } = dataSources

/** The kinds of entities that can have a barcode, by the last part of their class names on the server. */
const entityKinds: Record<string, EntityKind> = {
  'building.Building': { getByUid: building.uid.get, open: id => selectBuilding(id) },
  'person.Person': { getByUid: person.uid.get, open: selectPerson },
  'workspace.Workspace': {
    getByUid: workspace.uid.get,
    open: id => selectWorkspace(id, profile.floorPage === 'floor'),
  },
  'floor.Floor': { getByUid: floor.uid.get, open: id => selectFloor(id) },
  'organisation.Organisation': { getByUid: organisation.uid.get, open: selectOrganisation },
  'component.Component': { getByUid: component.uid.get, open: selectComponent },
}

/** Starts the device's scanner, and opens the scanned entity. Does nothing if scanning fails or the code is unknown. */
export function scanBarcode(): void {
  const ignoreFailure = () => {}
  bridge()?.scanBarcode(openScannedEntity, ignoreFailure)
}

function openScannedEntity(barcode: string): void {
  const { entityClassName, entityUid } = parseBarcode(barcode)
  const kind = findEntityKind(entityClassName)
  if (!kind) return
  const openIfFound = (entity?: Entity) => {
    if (entity) kind.open(entity.id)
  }
  const retry = () => openScannedEntity(barcode)
  const actionSignal = startAction()
  const loadingEntity = fetchEntity(kind, String(entityUid))
  runWhenLoaded(actionSignal, loadingEntity, openIfFound, retry)
}

function parseBarcode(barcode: string): { entityClassName?: unknown; entityUid?: unknown } {
  try {
    return Object(JSON.parse(barcode))
  } catch {
    return {}
  }
}

function findEntityKind(className: unknown): EntityKind | undefined {
  const prefix = `${buildSettings.serverEntityPackage}.`
  if (typeof className !== 'string' || !className.startsWith(prefix)) return undefined
  const kindName = className.slice(prefix.length)
  return Object.hasOwn(entityKinds, kindName) ? entityKinds[kindName] : undefined
}

/** Requests an entity by its unique id. The result is undefined if the server doesn't know the id. */
function fetchEntity(kind: EntityKind, uid: string): Result<Entity | undefined> {
  const { result, succeed, fail } = deferred<Entity | undefined>()
  const onNotFound = () => succeed(undefined)
  kind.getByUid(uid, undefined, succeed, { onNotFound, onAnyError: fail })
  return result
}
