/** The clean-up code that both kinds of scenes (`blockScene` and `gScene`) use when they are closed. */

import type { Material, Mesh, Scene, Texture, WebGLRenderer } from 'three'
import type { CameraState } from './cameraState.ts'
import type { DrawList } from './drawList.ts'
import { disposeRenderer } from './renderer.ts'
import type { RenderLoop } from './renderLoop.ts'

interface RenderedScene extends Pick<CameraState, 'control'> {
  scene: Scene
  loop: RenderLoop
  drawList: DrawList
}

/**
 * Stops rendering a scene and releases its GPU memory. A renderer that belongs to the caller (`keepsRenderer`) keeps
 * its WebGL context, and can render the next scene. The scene's objects stay, since scripts may still read them.
 */
export function disposeScene(
  { scene, loop, control, drawList }: RenderedScene,
  materials: Iterable<Material & { map?: Texture | null }>,
  renderer: WebGLRenderer,
  keepsRenderer: boolean,
): void {
  loop.stop()
  control?.dispose()
  drawList.dispose()
  scene.traverse(object => (object as Partial<Mesh>).geometry?.dispose())
  for (const material of materials) {
    material.map?.dispose()
    material.dispose()
  }
  if (keepsRenderer) renderer.domElement.remove()
  else disposeRenderer(renderer)
}
