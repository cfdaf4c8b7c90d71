/** Loads component types. Each type has a 2D symbol. Some types also have a 3D model, which is shown instead. */

import { Color, type Object3D } from 'three'
import { dataSources } from '../../catalogue/dataSources.ts'
import type { ComponentTypeWithGraphics } from '../../catalogue/records.ts'
import { deferred, type Result, successfulResult } from '../../core/deferred.ts'
import { fetchFbxModel } from '../model/fbx.ts'
import type { ComponentType } from './state.ts'
import { createSymbol, type Rgb } from './symbols.ts'

/**
 * Loads a component type. If its 3D model can't be loaded, the type has only a symbol. If the signal is aborted first,
 * the result never settles.
 */
export function loadComponentType(
  { id, graphics, model3D }: ComponentTypeWithGraphics,
  signal: AbortSignal,
): Result<ComponentType> {
  const symbol = createSymbol(graphics, parseColor)
  if (!symbol.bounds) console.warn('Component type outline not valid, it will not have an outline!')
  if (!model3D || !hasModelFile(model3D)) return successfulResult({ id, symbol, model: null })

  const { result, succeed } = deferred<ComponentType>()
  loadModel(model3D.id).then(model => {
    if (!signal.aborted) succeed({ id, symbol, model })
  })
  return result
}

function parseColor(color: string): Rgb {
  const { r, g, b } = new Color(color)
  return [r, g, b]
}

type Model3D = NonNullable<ComponentTypeWithGraphics['model3D']>

function hasModelFile({ type, modelFileUploaded, modelFileName, modelFileSize }: Model3D): boolean {
  if (type !== 'FBX_FILE') {
    console.error('Unkown component type model 3D type!!: ', type)
    return false
  }
  return Boolean(modelFileUploaded && modelFileName && modelFileSize)
}

async function loadModel(modelId: number): Promise<Object3D | null> {
  try {
    return await fetchModel(modelId)
  } catch (error) {
    console.error('Could not load component type model 3D: ', error)
    return null
  }
}

/** The timeout for loading a model, in milliseconds. The floor is shown only after all models have loaded or failed. */
const modelTimeout = 10_000

function fetchModel(modelId: number): Promise<Object3D> {
  return new Promise((resolve, reject) => {
    const timeout = AbortSignal.timeout(modelTimeout)
    timeout.addEventListener('abort', () => reject(timeout.reason))
    dataSources.componentTypeModel3D.modelFileData.fullUri(modelId, (url: string) => {
      fetchFbxModel(url, timeout).then(resolve, reject)
    })
  })
}
