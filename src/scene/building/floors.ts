/** The building that a scene shows, set once, and its floors, which join it one after another. */
import { validRecords } from '../../catalogue/responseContent.ts'
import { runIfFunction } from '../../core/callbacks.ts'
import type { Id } from '../../core/ids.ts'
import { gScene } from '../generic/gScene.ts'
import { loadFbxLoaderFor } from '../model/fbx.ts'
import { boldFont, loadGlyphs, textsIn, textsOf } from '../model/fonts.ts'
import { type GModel, gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { buildingForm } from './buildingForm.ts'
import { updateWorkspacesOutlinesVisibility } from './entityColors.ts'
import { updateFloorPositions } from './layout.ts'
import { type BuildingState, gSceneOf, stateOf } from './state.ts'

const { BUILDING, FLOOR } = gBuildingSceneModelObjType

/** One floor, several, or every floor of the building. */
export type Floors = Id | readonly Id[] | 'all'
type OnComplete = (() => void) | null | undefined

export function setBuilding(
  element: HTMLElement,
  buildingId: number | null | undefined,
  floors?: Floors | null,
  onComplete?: OnComplete,
): void {
  const state = stateOf(element)
  if (state.isBuildingTaken) {
    console.error('Building model was already set, to set a new building model a new gBuildingScene has to be created!')
    return
  }
  if (buildingId == null) {
    console.error('Invalid building id: ', buildingId)
    runIfFunction(onComplete)
    return
  }
  loadBuilding(state, buildingId).then(() => {
    if (state.buildingId === undefined || floors == null) runIfFunction(onComplete)
    else appendFloor(element, floors, onComplete)
  })
}

async function loadBuilding(state: BuildingState, buildingId: number): Promise<void> {
  state.isBuildingTaken = true
  await addModel(
    state,
    `building ${buildingId}`,
    state.source.getBuildingGModel(buildingId, state.publishedOnly),
    model => {
      gScene(state.scene, 'setModel', model, boldFont)
      state.buildingId = buildingId
    },
  )
  state.isBuildingTaken = state.buildingId !== undefined
}

export function appendFloor(element: HTMLElement, floors?: Floors | null, onComplete?: OnComplete): void {
  const state = stateOf(element)
  if (floors == null || state.buildingId === undefined) {
    if (floors == null) console.error('Invalid floor id: ', floors)
    else console.error('Could not append floor because no building model had been set!')
    runIfFunction(onComplete)
  } else if (floors === 'all') {
    listFloors(state).then(ids => appendMissing(element, ids, onComplete))
  } else {
    appendMissing(element, [floors].flat(), onComplete)
  }
}

async function listFloors({ life, source, buildingId }: BuildingState): Promise<number[]> {
  try {
    const floors = await whileAlive(life, source.getFloorsInBuildingOrderedByReferenceHeight(buildingId!))
    return validRecords(floors).map(({ id }) => id)
  } catch (failure) {
    console.error(`The floors of the building ${buildingId} can't be read.`, failure)
    return []
  }
}

function appendMissing(element: HTMLElement, ids: readonly Id[], onComplete: OnComplete): void {
  const missing = new Set(ids.map(Number).filter(id => !hasFloor(element, id)))
  if (missing.size > 0) {
    loadFloors(element, missing).then(() => runIfFunction(onComplete))
    return
  }
  console.info('No floors to load: ')
  runIfFunction(onComplete)
}

/** A floor that is on its way already is waited for, and one that has joined since it was asked for is passed over. */
async function loadFloors(element: HTMLElement, ids: Iterable<number>): Promise<void> {
  const { floorsToCome } = stateOf(element)
  async function load(id: number): Promise<void> {
    if (hasFloor(element, id)) return
    const loading = floorsToCome.get(id) ?? loadFloor(element, id)
    floorsToCome.set(id, loading)
    await loading
    floorsToCome.delete(id)
  }
  if (buildingForm.loadsFloorsAtOnce) await Promise.all([...ids].map(load))
  else for (const id of ids) await load(id)
  updateWorkspacesOutlinesVisibility(element)
}

async function loadFloor(element: HTMLElement, floorId: number): Promise<void> {
  const state = stateOf(element)
  await addModel(state, `floor ${floorId}`, state.source.getFloorGModel(floorId, state.publishedOnly), model => {
    gScene(state.scene, 'appendModel', model, BUILDING, state.buildingId!)
    updateFloorPositions(element)
  })
}

/** What can't be had or drawn is reported, and the scene goes on without it. */
async function addModel(
  { life }: BuildingState,
  whose: string,
  request: Promise<GModel | null>,
  add: (model: GModel) => void,
): Promise<void> {
  try {
    const model = await whileAlive(life, request)
    if (!model) return
    const letters = loadGlyphs([...textsOf(model.templates), ...textsIn(model)])
    await whileAlive(life, Promise.all([loadFbxLoaderFor(model), letters]))
    add(model)
  } catch (failure) {
    console.error(`The model of the ${whose} can't be shown.`, failure)
  }
}

/** Nothing goes on for a scene that has ended: what it waited for never comes. */
function whileAlive<Value>(life: AbortSignal, value: Promise<Value> | Value): Promise<Value> {
  return new Promise((resolve, reject) => {
    Promise.resolve(value).then(
      result => life.aborted || resolve(result),
      failure => life.aborted || reject(failure),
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

export function showFloor(element: HTMLElement, floorId: number, onComplete?: OnComplete): void {
  if (!hasFloor(element, floorId)) {
    appendFloor(element, floorId, onComplete)
    return
  }
  gScene(gSceneOf(element), 'showObj', FLOOR, floorId)
  updateFloorPositions(element)
  runIfFunction(onComplete)
}
