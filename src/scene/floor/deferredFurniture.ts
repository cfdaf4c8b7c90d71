/**
 * Adds the furniture of large floors to the scene after the rooms are visible. Placing thousands of objects takes
 * longer than building and drawing everything else.
 */

import { processInChunks } from '../../core/processInChunks.ts'
import { gSceneSetup, type ModelSource } from '../building/gSceneSetup.ts'
import { afterNextPaint } from '../core/renderLoop.ts'
import { gScene } from '../generic/gScene.ts'
import { loadGlyphs, textsOf } from '../model/fonts.ts'
import { gModel } from '../model/gModel.ts'
import { type GTemplateInstance, gBuildingSceneModelObjType } from '../model/graphModel.ts'
import { findGroup } from '../model/objectIndex.ts'

/**
 * If a floor has at least this many objects, they are added after the rooms are visible. Otherwise, they are shown
 * together with the rooms.
 */
const minDeferredCount = 500

export class DeferredFurniture {
  /** The furniture that was removed from the floor's model and must be added later. */
  #furniture: readonly GTemplateInstance[] = []

  /** The functions with which the scene loads its models. They remove the furniture from the models of large floors. */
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
   * Waits until the rooms have been drawn, and then adds the furniture that was removed from the floor's model.
   * `onAdded` isn't called if no furniture was removed, or if the floor is outdated before all furniture is added.
   */
  addToScene(scene: HTMLElement, floorId: number, isOutdated: () => boolean, onAdded: () => void): void {
    const furniture = this.#furniture
    if (furniture.length === 0) return
    afterNextPaint(async () => {
      await loadGlyphs(textsOf(furniture))
      if (!isOutdated()) addInChunks(furniture, scene, floorId, isOutdated, onAdded)
    })
  }
}

/** Adds the furniture in chunks, so that the page can respond to the user in between. */
function addInChunks(
  furniture: readonly GTemplateInstance[],
  scene: HTMLElement,
  floorId: number,
  isOutdated: () => boolean,
  onAdded: () => void,
): void {
  const models = gScene(scene, 'getGModel')!
  const floor = findGroup(models, gBuildingSceneModelObjType.FLOOR, floorId)!
  const addInstance = (instance: GTemplateInstance) => gModel.addTemplateInstance(models, floor, instance)
  const onEnd = () => {
    gScene(scene, 'forceRender')
    onAdded()
  }
  processInChunks(furniture, addInstance, { isWanted: () => !isOutdated(), onEnd })
}
