/** Templates whose shape is an FBX file. What reads them is large, so it is fetched only for models that have some. */
import { Box3, type Material, Matrix4, Mesh, type MeshPhongMaterial, type Object3D } from 'three'
import type { FBXLoader } from 'three/examples/jsm/loaders/FBXLoader.js'
import type { GModel, GTemplate } from './graphModel.ts'

let loader: FBXLoader | undefined

/** To be awaited before a model is built. It answers nothing where there is nothing to wait for. */
export function fetchFbxLoader({ templates }: Pick<GModel, 'templates'>): Promise<void> | undefined {
  if (loader || !templates?.some(({ templateType }) => templateType === 'FBX_MODEL')) return undefined
  return import('three/examples/jsm/loaders/FBXLoader.js').then(module => {
    loader = new module.FBXLoader()
  })
}

export function readFbx({ modelData, modelMatrix, objType, objId }: GTemplate): Object3D | null {
  if (!modelData) {
    console.warn('ModelData of FBX-model is missing!')
    return null
  }
  try {
    if (!loader) throw new Error('What reads FBX files has not been fetched.')
    const model = loader.parse(new TextEncoder().encode(modelData).buffer, '')
    // The loader turns what has z pointing up, as graph models have.
    if (/"UpAxis"[^\n]*,\s*2\s*$/m.test(modelData)) model.rotation.set(0, 0, 0)
    if (modelMatrix) model.applyMatrix4(matrixFrom(modelMatrix))
    model.traverse(part => part instanceof Mesh && mendMesh(part))
    return model
  } catch (failure) {
    console.error(`The FBX model of the template ${objType}_${objId} can't be read.`, failure)
    return null
  }
}

function matrixFrom(text: string): Matrix4 {
  const numbers: unknown = JSON.parse(text)
  if (!Array.isArray(numbers) || numbers.length !== 16 || !numbers.every(Number.isFinite)) {
    throw new Error(`The matrix has to be 16 numbers: ${text}`)
  }
  return new Matrix4().fromArray(numbers)
}

function mendMesh({ geometry, material }: Mesh): void {
  if (!geometry.hasAttribute('normal')) geometry.computeVertexNormals()
  // Without a gloss that would drown its colour.
  for (const each of [material].flat() as (Material & Partial<MeshPhongMaterial>)[]) each.specular?.set(0)
}

/** How high the model reaches in its template. */
export function topOf(model: Object3D): number {
  return new Box3().setFromObject(model).max.z
}
