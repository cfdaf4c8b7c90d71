/** The end of a scene's picture. What it has shown stays as it is, for scripts that still ask. */
import type { Material, Mesh, Scene, Texture, WebGLRenderer } from 'three'
import type { DrawList } from './drawList.ts'
import type { Look } from './look.ts'
import type { FrameLoop } from './loop.ts'
import { releaseRenderer } from './renderer.ts'

interface Drawing extends Pick<Look, 'control'> {
  loop: FrameLoop
  drawList: DrawList
  scene: Scene
}

/** Gives the graphics memory back, and the graphics context too unless its owner draws on with it. */
export function endDrawing(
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
  else releaseRenderer(renderer)
}
