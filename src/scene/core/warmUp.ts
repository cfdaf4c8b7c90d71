/**
 * A graphics processor makes itself ready for a material when something is first drawn with it, which can take longer than
 * to draw the whole floor. Asked beforehand, it does so while the models that use the material are still on their way.
 */
import {
  BufferAttribute,
  BufferGeometry,
  type Camera,
  InstancedMesh,
  LineBasicMaterial,
  LineSegments,
  type Material,
  Mesh,
  type Scene,
  type WebGLRenderer,
} from 'three'

/** Draws a triangle without a size with each material, alone and as one of many copies. The scene's lights have to be there. */
export function warmUp(renderer: WebGLRenderer, scene: Scene, camera: Camera, materials: readonly Material[]): void {
  const point = new BufferGeometry()
  for (const name of ['position', 'normal', 'color', 'uv']) {
    point.setAttribute(name, new BufferAttribute(new Float32Array(9), 3))
  }
  const samples: (Mesh | LineSegments)[] = []
  for (const material of materials) {
    if (material.opacity === 0) continue
    if (material instanceof LineBasicMaterial) samples.push(new LineSegments(point, material))
    else samples.push(new Mesh(point, material), new InstancedMesh(point, material, 1))
  }
  if (samples.length === 0) return
  for (const sample of samples) sample.frustumCulled = false
  scene.add(...samples)
  renderer.render(scene, camera)
  scene.remove(...samples)
  for (const sample of samples) if (sample instanceof InstancedMesh) sample.dispose()
  point.dispose()
}
