/** Templates whose shape is an FBX file. What reads them is large, so it is fetched only for models that have some. */
import { Box3, type Material, Matrix4, Mesh, type MeshPhongMaterial, type Object3D } from 'three'
import type { FBXLoader } from 'three/examples/jsm/loaders/FBXLoader.js'
import type { GModel, GTemplate } from './graphModel.ts'

let loader: FBXLoader | undefined

/** To be awaited before a model is built. It answers nothing where there is nothing to wait for. */
export function loadFbxLoaderFor({ templates }: Pick<GModel, 'templates'>): Promise<void> | undefined {
  if (loader || !templates?.some(({ templateType }) => templateType === 'FBX_MODEL')) return undefined
  return fetchLoader()
}

async function fetchLoader(): Promise<void> {
  const module = await import('three/examples/jsm/loaders/FBXLoader.js')
  loader ??= new module.FBXLoader()
}

/** A file of its own, in its text form or packed. */
export async function fetchFbxModel(address: string, signal: AbortSignal): Promise<Object3D> {
  const [answer] = await Promise.all([fetch(address, { signal }), fetchLoader()])
  if (!answer.ok) throw new Error(`The server answered ${answer.status}.`)
  return parse(await answer.arrayBuffer())
}

/** How a packed file says that z points up. */
const packedUpAxis = 'S\u0006\0\0\0UpAxisS\u0003\0\0\0intS\u0007\0\0\0IntegerS\0\0\0\0I\u0002'

function parse(file: ArrayBuffer): Object3D {
  if (!loader) throw new Error('What reads FBX files has not been fetched.')
  const model = loader.parse(file, '')
  const text = new TextDecoder('latin1').decode(file)
  // The loader turns what has z pointing up, as everything here has.
  if (/"UpAxis"[^\n]*,\s*2\s*$/m.test(text) || text.includes(packedUpAxis)) model.rotation.set(0, 0, 0)
  model.traverse(part => part instanceof Mesh && mendMesh(part))
  return model
}

export function createFbxModel({ modelData, modelMatrix, objType, objId }: GTemplate): Object3D | null {
  if (!modelData) {
    console.warn('ModelData of FBX-model is missing!')
    return null
  }
  try {
    const model = parse(new TextEncoder().encode(modelData).buffer)
    if (modelMatrix) model.applyMatrix4(parseMatrix(modelMatrix))
    return model
  } catch (failure) {
    console.error(`The FBX model of the template ${objType}_${objId} can't be read.`, failure)
    return null
  }
}

export function parseMatrix(text: string): Matrix4 {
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
