import type { Material, Mesh, Scene, Texture, WebGLRenderer } from 'three'
import type { CameraState } from './cameraState.ts'
import type { DrawList } from './drawList.ts'
import { disposeRenderer } from './renderer.ts'
import type { RenderLoop } from './renderLoop.ts'

interface Drawing extends Pick<CameraState, 'control'> {
  loop: RenderLoop
  drawList: DrawList
  scene: Scene
}

/**
 * Stops drawing a scene and releases its GPU memory. If the renderer was given by the caller (`isGiven`), it keeps its
 * WebGL context, and the caller can continue to use it. The scene's objects stay, since scripts may still read them.
 */
export function disposeScene(
  { loop, control, drawList, scene }: Drawing,
  materials: Iterable<Material & { map?: Texture | null }>,
  renderer: WebGLRenderer,
  isGiven: boolean,
): void {
  loop.stop()
  control?.dispose()
  drawList.dispose()
  scene.traverse(object => (object as Partial<Mesh>).geometry?.dispose())
  for (const material of materials) {
    material.map?.dispose()
    material.dispose()
  }
  if (isGiven) renderer.domElement.remove()
  else disposeRenderer(renderer)
}
