/**
 * Compiles the shaders of materials while the models that use them are still loading. Otherwise, they are compiled when
 * a material is first rendered, which can take longer than rendering the whole floor.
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

/** The shaders also depend on the lights, so the scene must already contain them. */
export function compileShaders(
  renderer: WebGLRenderer,
  scene: Scene,
  camera: Camera,
  materials: readonly Material[],
): void {
  const triangle = newTriangleOfSizeZero()
  const samples = materials
    .filter(({ opacity }) => opacity !== 0)
    .flatMap(material => newSampleObjects(triangle, material))
  if (samples.length === 0) return
  for (const sample of samples) sample.frustumCulled = false
  scene.add(...samples)
  renderer.render(scene, camera)
  scene.remove(...samples)
  for (const sample of samples) if (sample instanceof InstancedMesh) sample.dispose()
  triangle.dispose()
}

function newTriangleOfSizeZero(): BufferGeometry {
  const geometry = new BufferGeometry()
  for (const name of ['position', 'normal', 'color', 'uv']) {
    geometry.setAttribute(name, new BufferAttribute(new Float32Array(9), 3))
  }
  return geometry
}

/** Returns objects that use all shaders of the material. Single meshes and instanced meshes have different shaders. */
function newSampleObjects(triangle: BufferGeometry, material: Material): (Mesh | LineSegments)[] {
  if (material instanceof LineBasicMaterial) return [new LineSegments(triangle, material)]
  return [new Mesh(triangle, material), new InstancedMesh(triangle, material, 1)]
}
