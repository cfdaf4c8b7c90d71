/** Reads 3D models in the FBX format. The three.js loader for it is large, so it is imported only when it is needed. */

import { Box3, LoadingManager, type Material, Matrix4, Mesh, type MeshPhongMaterial, type Object3D } from 'three'
import type { FBXLoader } from 'three/examples/jsm/loaders/FBXLoader.js'
import type { GModel, GTemplate } from './graphModel.ts'

let loader: FBXLoader | undefined

/**
 * Imports the FBX loader if the graph model contains FBX files. The promise must be fulfilled before the model is
 * built. Returns undefined if the loader isn't needed or has already been imported.
 */
export function loadFbxLoaderFor({ templates }: Pick<GModel, 'templates'>): Promise<void> | undefined {
  const hasFbxModels = templates?.some(({ templateType }) => templateType === 'FBX_MODEL')
  return hasFbxModels && !loader ? loadFbxLoader() : undefined
}

export async function loadFbxLoader(): Promise<void> {
  const module = await import('three/examples/jsm/loaders/FBXLoader.js')
  loader ??= new module.FBXLoader(new LoadingManager().setURLModifier(useOnlyEmbeddedPictures))
}

/** Models can refer to pictures on other servers, which would then learn who looks at the floor. */
const useOnlyEmbeddedPictures = (url: string) => (/^(blob|data):/.test(url) ? url : 'data:,')

export async function fetchFbxModel(url: string, signal: AbortSignal): Promise<Object3D> {
  const [response] = await Promise.all([fetch(url, { signal }), loadFbxLoader()])
  if (!response.ok) throw new Error(`The server responded with the status ${response.status}.`)
  return parseFbxFile(await response.arrayBuffer())
}

/** Returns the FBX model of a template, or null if it is missing or can't be read. */
export function createFbxModel({ modelData, modelMatrix, objType, objId }: GTemplate): Object3D | null {
  if (!modelData) {
    console.warn('ModelData of FBX-model is missing!')
    return null
  }
  try {
    const model = parseFbxFile(new TextEncoder().encode(modelData).buffer)
    if (modelMatrix) model.applyMatrix4(parseMatrix(modelMatrix))
    return model
  } catch (error) {
    console.error(`The FBX model of the template ${objType}_${objId} can't be read.`, error)
    return null
  }
}

function parseFbxFile(file: ArrayBuffer): Object3D {
  if (!loader) throw new Error('The code for FBX files has not been loaded.')
  const model = loader.parse(file, '')
  // If the z axis of a file points up, the loader rotates the model so that its y axis points up. This rotation is
  // undone, because the z axis also points up in the app's scenes.
  const isRotatedByLoader = hasZAxisUp(file)
  if (isRotatedByLoader) model.rotation.set(0, 0, 0)
  model.traverse(object => {
    if (object instanceof Mesh) prepareMesh(object)
  })
  return model
}

/** The setting in binary FBX files which says that the z axis points up. */
const binaryZAxisUp = 'S\u0006\0\0\0UpAxisS\u0003\0\0\0intS\u0007\0\0\0IntegerS\0\0\0\0I\u0002'

/** The setting in ASCII FBX files which says that the z axis points up. */
const asciiZAxisUp = /"UpAxis"[^\n]*,\s*2\s*$/m

function hasZAxisUp(file: ArrayBuffer): boolean {
  const text = new TextDecoder('latin1').decode(file)
  return asciiZAxisUp.test(text) || text.includes(binaryZAxisUp)
}

/** Adds missing normals, and turns off specular highlights, which would hide the colours. */
function prepareMesh({ geometry, material }: Mesh): void {
  if (!geometry.hasAttribute('normal')) geometry.computeVertexNormals()
  const materials: Material[] = Array.isArray(material) ? material : [material]
  for (const { specular } of materials as Partial<MeshPhongMaterial>[]) specular?.set(0)
}

/** Parses a matrix from a JSON array with 16 numbers in column-major order. */
export function parseMatrix(json: string): Matrix4 {
  const numbers: unknown = JSON.parse(json)
  if (!Array.isArray(numbers) || numbers.length !== 16 || !numbers.every(Number.isFinite)) {
    throw new Error(`The matrix has to be 16 numbers: ${json}`)
  }
  return new Matrix4().fromArray(numbers)
}

export function measureHighestZ(model: Object3D): number {
  return new Box3().setFromObject(model).max.z
}
