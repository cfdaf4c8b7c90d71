/** What a generic scene keeps on its element. The scene's parts add what each of them keeps. */
import type { Scene, Vector3Like, WebGLRenderer } from 'three'
import { getRecord, putRecord } from '../../core/records.ts'
import type { CameraState } from '../core/cameraState.ts'
import type { Lens } from '../core/cameras.ts'
import type { DrawList } from '../core/drawList.ts'
import type { RenderLoop } from '../core/renderLoop.ts'
import type { SceneRaycaster } from '../core/sceneRaycaster.ts'
import type { GModelInst, Hoverable, ObjectEntry } from '../model/gModelInst.ts'

export interface GSceneContext extends CameraState {
  readonly element: HTMLElement
  readonly scene: Scene
  readonly gModel: GModelInst
  /** Shared with the model, which adds to it. */
  readonly hoverables: Hoverable[]
  readonly disabledHoverables: Hoverable[]
  readonly drawList: DrawList
  readonly raycaster: SceneRaycaster
  readonly loop: RenderLoop
  readonly zoomSpeed: number
  readonly holdsGround: boolean
  readonly lens: Lens | undefined
  /** The caller's own, which outlives the scene. */
  readonly givenRenderer: WebGLRenderer | undefined
  /** Absent while the scene has no graphics context: after `destroy`, until it starts again. */
  renderer?: WebGLRenderer | undefined
  controlDisabled: boolean
  /** Where somebody in the first person began. */
  walkedFrom?: Vector3Like
}

declare module '../../core/records.ts' {
  interface ElementRecords {
    __ctx: GSceneContext
  }
}

export const storeContext = (context: GSceneContext) => putRecord(context.element, '__ctx', context)

export function contextOf(element: Element): GSceneContext {
  const context = getRecord(element, '__ctx')
  if (!context) throw new Error('The component gScene is not set up on this element.')
  return context
}

/** The next frame shows colours, materials and pictures that have changed. */
export function requestRender({ loop }: GSceneContext): void {
  loop.requestRender()
}

/** Something was added, removed, hidden or moved, or has another material. The next frame that is drawn shows it. */
export function invalidateTree({ drawList, raycaster }: GSceneContext): void {
  drawList.invalidate()
  raycaster.invalidate()
}

export function redrawAll(context: GSceneContext): void {
  invalidateTree(context)
  requestRender(context)
}

export function findEntry({ gModel }: GSceneContext, objType: number, objId: number): ObjectEntry | undefined {
  return gModel.objTable[`${objType}_${objId}`]
}
