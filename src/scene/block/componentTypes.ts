/** Kinds of furniture: each is drawn as a symbol, or as a model where the server has one. */
import { Color, type Object3D } from 'three'
import { dataSources } from '../../catalogue/dataSources.ts'
import type { ComponentTypeWithGraphics } from '../../catalogue/records.ts'
import { fetchFbxModel } from '../model/fbx.ts'
import type { ComponentType } from './state.ts'
import { type Rgb, symbolOf } from './symbols.ts'

function rgbOf(color: string): Rgb {
  const { r, g, b } = new Color(color)
  return [r, g, b]
}

/** A model that can't be had leaves the symbol. Calls back once. */
export function readComponentType(
  { graphics, model3D }: ComponentTypeWithGraphics,
  onComplete: (type: ComponentType) => void,
): void {
  const symbol = symbolOf(graphics, rgbOf)
  if (!symbol.outline) console.warn('Component type outline not valid, it will not have an outline!')
  const complete = (model: Object3D | null) => onComplete({ symbol, model })
  if (!model3D || !hasFile(model3D)) {
    complete(null)
    return
  }
  loadModel(model3D.id).then(complete, failure => {
    console.error('Could not load component type model 3D: ', failure)
    complete(null)
  })
}

type Model3D = NonNullable<ComponentTypeWithGraphics['model3D']>

function hasFile({ type, modelFileUploaded, modelFileName, modelFileSize }: Model3D): boolean {
  if (type !== 'FBX_FILE') console.error('Unkown component type model 3D type!!: ', type)
  return type === 'FBX_FILE' && Boolean(modelFileUploaded && modelFileName && modelFileSize)
}

/** Nobody waits longer for furniture. */
const patience = 10_000

function loadModel(id: number): Promise<Object3D> {
  return new Promise((resolve, reject) => {
    const signal = AbortSignal.timeout(patience)
    signal.addEventListener('abort', () => reject(signal.reason))
    dataSources.componentTypeModel3D.modelFileData.fullUri(id, (address: string) => {
      fetchFbxModel(address, signal).then(resolve, reject)
    })
  })
}
