/** Loads the building of a scene and its floors, and shows or hides the floors. The building can be set only once. */

import { validRecords } from '../../catalogue/responseContent.ts'
import { runIfFunction } from '../../core/callbacks.ts'
import type { Id } from '../../core/ids.ts'
import { toList } from '../../core/toList.ts'
import { gScene } from '../generic/gScene.ts'
import { loadFbxLoaderFor } from '../model/fbx.ts'
import { boldFont, loadGlyphs, textsOfModel } from '../model/fonts.ts'
import { type GModel, gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { buildingBehaviour } from './buildingBehaviour.ts'
import { updateFloorPositions } from './layout.ts'
import type { OneOrMore } from './oneOrMore.ts'
import { type BuildingState, gSceneOf, stateOf } from './state.ts'
import { updateWorkspacesOutlinesVisibility } from './workspaceOutlines.ts'

const { BUILDING, FLOOR } = gBuildingSceneModelObjType

export type Floors = OneOrMore<Id> | 'all'
type OnComplete = (() => void) | null | undefined

/** Loads a building and then its floors. `onComplete` runs even if loading fails. */
export function setBuilding(
  element: HTMLElement,
  buildingId: number | null | undefined,
  floors?: Floors | null,
  onComplete?: OnComplete,
): void {
  const state = stateOf(element)
  if (state.isBuildingSetOrLoading) {
    console.error('Building model was already set, to set a new building model a new gBuildingScene has to be created!')
    return
  }
  if (buildingId == null) {
    console.error('Invalid building id: ', buildingId)
    runIfFunction(onComplete)
    return
  }
  loadBuilding(state, buildingId).then(() => {
    const isLoaded = state.buildingId !== undefined
    if (isLoaded && floors != null) appendFloor(element, floors, onComplete)
    else runIfFunction(onComplete)
  })
}

async function loadBuilding(state: BuildingState, buildingId: number): Promise<void> {
  state.isBuildingSetOrLoading = true
  try {
    const model = await loadModel(state, state.source.getBuildingGModel(buildingId, state.publishedOnly))
    if (model) {
      gScene(state.scene, 'setModel', model, boldFont)
      state.buildingId = buildingId
    }
  } catch (error) {
    console.error(`The model of the building ${buildingId} can't be shown.`, error)
  }
  state.isBuildingSetOrLoading = state.buildingId !== undefined
}

/** Loads the given floors, except for those that are already in the scene. `onComplete` runs even if loading fails. */
export function appendFloor(element: HTMLElement, floors?: Floors | null, onComplete?: OnComplete): void {
  const state = stateOf(element)
  if (floors == null) {
    console.error('Invalid floor id: ', floors)
    runIfFunction(onComplete)
  } else if (state.buildingId === undefined) {
    console.error('Could not append floor because no building model had been set!')
    runIfFunction(onComplete)
  } else if (floors === 'all') {
    loadAllFloorIds(state, state.buildingId).then(ids => loadMissingFloors(element, ids, onComplete))
  } else {
    loadMissingFloors(element, toList(floors), onComplete)
  }
}

/** Requests the ids of all floors of the building. If the request fails, returns an empty list. */
async function loadAllFloorIds({ signal, source }: BuildingState, buildingId: number): Promise<number[]> {
  try {
    const request = source.getFloorsInBuildingOrderedByReferenceHeight(buildingId)
    const floors = await settleUnlessAborted(signal, request)
    return validRecords(floors).map(({ id }) => id)
  } catch (error) {
    console.error(`The floors of the building ${buildingId} can't be read.`, error)
    return []
  }
}

function loadMissingFloors(element: HTMLElement, ids: readonly Id[], onComplete: OnComplete): void {
  const missingIds = new Set(ids.map(Number).filter(id => !hasFloor(element, id)))
  if (missingIds.size > 0) {
    loadFloors(element, [...missingIds]).then(() => runIfFunction(onComplete))
  } else {
    console.info('No floors to load: ')
    runIfFunction(onComplete)
  }
}

async function loadFloors(element: HTMLElement, ids: readonly number[]): Promise<void> {
  if (buildingBehaviour.loadsFloorsInParallel) {
    await Promise.all(ids.map(id => loadFloorOnce(element, id)))
  } else {
    for (const id of ids) await loadFloorOnce(element, id)
  }
  updateWorkspacesOutlinesVisibility(element)
}

/** Loads a floor if it isn't in the scene yet. If another call is already loading the floor, waits for that call. */
async function loadFloorOnce(element: HTMLElement, id: number): Promise<void> {
  if (hasFloor(element, id)) return
  const { pendingFloors } = stateOf(element)
  const pendingFloor = pendingFloors.get(id) ?? loadFloor(element, id)
  pendingFloors.set(id, pendingFloor)
  await pendingFloor
  pendingFloors.delete(id)
}

async function loadFloor(element: HTMLElement, floorId: number): Promise<void> {
  const state = stateOf(element)
  try {
    const model = await loadModel(state, state.source.getFloorGModel(floorId, state.publishedOnly))
    if (!model) return
    gScene(state.scene, 'appendModel', model, BUILDING, state.buildingId!)
    updateFloorPositions(element)
  } catch (error) {
    console.error(`The model of the floor ${floorId} can't be shown.`, error)
  }
}

/** Waits for the response with the model, and loads the glyphs and the FBX loader if the model needs them. */
async function loadModel({ signal }: BuildingState, request: Promise<GModel | null>): Promise<GModel | null> {
  const model = await settleUnlessAborted(signal, request)
  if (model) await settleUnlessAborted(signal, Promise.all([loadFbxLoaderFor(model), loadGlyphs(textsOfModel(model))]))
  return model
}

/**
 * Returns a promise that settles like the given one. If the signal is aborted first, the returned promise stays pending
 * forever, so that the code after `await` doesn't run.
 */
function settleUnlessAborted<Value>(signal: AbortSignal, promise: Promise<Value>): Promise<Value> {
  return new Promise((resolve, reject) => {
    promise.then(
      value => {
        if (!signal.aborted) resolve(value)
      },
      error => {
        if (!signal.aborted) reject(error)
      },
    )
  })
}

export function hasFloor(element: HTMLElement, floorId: Id): boolean {
  return gScene(gSceneOf(element), 'hasObj', FLOOR, Number(floorId)) === true
}

export function hideFloor(element: HTMLElement, floorId: number, onComplete?: OnComplete): void {
  if (hasFloor(element, floorId)) {
    gScene(gSceneOf(element), 'hideObj', FLOOR, floorId)
    updateFloorPositions(element)
  }
  runIfFunction(onComplete)
}

/** Shows a floor. If the floor isn't in the scene yet, loads it first. */
export function showFloor(element: HTMLElement, floorId: number, onComplete?: OnComplete): void {
  if (!hasFloor(element, floorId)) {
    appendFloor(element, floorId, onComplete)
    return
  }
  gScene(gSceneOf(element), 'showObj', FLOOR, floorId)
  updateFloorPositions(element)
  runIfFunction(onComplete)
}
