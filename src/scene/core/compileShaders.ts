/**
 * Compiles the shaders of materials while the models that use them are still loading. Otherwise, they are compiled when
 * a material is first drawn, which can take longer than drawing the whole floor.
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

/**
 * Draws a triangle of size 0 with each material, as a mesh and as an instance, because these use different shaders.
 * Shaders also depend on the lights, so the scene must already contain them.
 */
export function compileShaders(
  renderer: WebGLRenderer,
  scene: Scene,
  camera: Camera,
  materials: readonly Material[],
): void {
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
