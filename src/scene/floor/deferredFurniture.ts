/**
 * Shows the rooms of a large floor before its furniture. Placing thousands of objects takes longer than building and
 * drawing everything else.
 */

import { processInChunks } from '../../core/processInChunks.ts'
import { gSceneSetup, type ModelSource } from '../building/gSceneSetup.ts'
import { afterNextPaint } from '../core/renderLoop.ts'
import { gScene } from '../generic/gScene.ts'
import { loadGlyphs, textsOf } from '../model/fonts.ts'
import { gModel } from '../model/gModel.ts'
import type { GroupEntry } from '../model/gModelInst.ts'
import { type GTemplateInstance, gBuildingSceneModelObjType } from '../model/graphModel.ts'

/** Floors with fewer objects show their furniture at once. */
const minDeferredCount = 500

export class DeferredFurniture {
  #furniture: readonly GTemplateInstance[] = []

  /** Loads the models for the scene. If a floor has a lot of furniture, its model comes without it. */
  readonly source: ModelSource = {
    ...gSceneSetup,
    getFloorGModel: async (floorId, publishedOnly) => {
      const model = await gSceneSetup.getFloorGModel(floorId, publishedOnly)
      if (!model || model.templateInstances.length < minDeferredCount) return model
      this.#furniture = model.templateInstances
      return { ...model, templateInstances: [] }
    },
  }

  /**
   * Adds the missing furniture after the rooms were drawn, in chunks, so that the page can respond to the user in
   * between. `onAdded` is only called if there was any.
   */
  addToScene(scene: HTMLElement, floorId: number, isOutdated: () => boolean, onAdded: () => void): void {
    const furniture = this.#furniture
    if (furniture.length === 0) return
    const models = gScene(scene, 'getGModel')!
    const floor = models.objTable[`${gBuildingSceneModelObjType.FLOOR}_${floorId}`] as GroupEntry
    afterNextPaint(async () => {
      await loadGlyphs(textsOf(furniture))
      if (isOutdated()) return
      processInChunks(furniture, instance => gModel.addTemplateInstance(models, floor.m, instance), {
        isWanted: () => !isOutdated(),
        onEnd() {
          gScene(scene, 'forceRender')
          onAdded()
        },
      })
    })
  }
}
