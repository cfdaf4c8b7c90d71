/**
 * The state of a `gScene` component, which is stored for its element. Other files of this folder add their own fields
 * to the state.
 */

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
  /**
   * The objects that raise pointer events. `setModel` also stores this array as `gModel.hoverables`, so it includes what
   * is added there.
   */
  readonly hoverables: Hoverable[]
  readonly disabledHoverables: Hoverable[]
  readonly drawList: DrawList
  readonly raycaster: SceneRaycaster
  readonly loop: RenderLoop
  readonly zoomSpeed: number
  readonly keepsGroundUnderPointer: boolean
  readonly lens: Lens | undefined
  /** The renderer that the caller has passed. It isn't disposed with the scene. */
  readonly sharedRenderer: WebGLRenderer | undefined
  /** Undefined while the scene has no WebGL context: from `destroy` until `startRendering`. */
  renderer?: WebGLRenderer | undefined
  isControlDisabled: boolean
  /** Where the user has started in first person. */
  walkStart?: Vector3Like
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

/** Renders the scene in the next frame. Call this after colours or textures have changed. */
export function requestRender({ loop }: GSceneContext): void {
  loop.requestRender()
}

/**
 * Call this after an object was added, removed, hidden or moved, or got another material. This function doesn't request
 * a frame: the change becomes visible when the next frame is rendered for another reason.
 */
export function invalidateObjects({ drawList, raycaster }: GSceneContext): void {
  drawList.invalidate()
  raycaster.invalidate()
}

export function redrawAll(context: GSceneContext): void {
  invalidateObjects(context)
  requestRender(context)
}

export function findEntry({ gModel }: GSceneContext, objType: number, objId: number): ObjectEntry | undefined {
  return gModel.objTable[`${objType}_${objId}`]
}
