/**
 * A large floor's furniture comes after its rooms: it takes longer to put thousands of things in place than to build and
 * draw all else.
 */
import { processInChunks } from '../../core/processInChunks.ts'
import { gSceneSetup, type ModelSource } from '../building/gSceneSetup.ts'
import { afterNextPaint } from '../core/renderLoop.ts'
import { gScene } from '../generic/gScene.ts'
import { loadGlyphs, textsOf } from '../model/fonts.ts'
import { gModel } from '../model/gModel.ts'
import type { GroupEntry } from '../model/gModelInst.ts'
import { type GTemplateInstance, gBuildingSceneModelObjType } from '../model/graphModel.ts'

const manyThings = 500

export interface Furniture {
  /** Holds back what is to come later. */
  source: ModelSource
  /**
   * Brings it once the rooms are seen, without holding up a finger, and calls back. Where there isn't much, all of it
   * stands already.
   */
  bring(scene: HTMLElement, floorId: number, isLeft: () => boolean, onEnd: () => void): void
}

export function furnitureOfFloor(): Furniture {
  let things: GTemplateInstance[] = []
  return {
    source: {
      ...gSceneSetup,
      async getFloorGModel(id, publishedOnly) {
        const model = await gSceneSetup.getFloorGModel(id, publishedOnly)
        if (!model || model.templateInstances.length < manyThings) return model
        things = model.templateInstances
        return { ...model, templateInstances: [] }
      },
    },
    bring(scene, floorId, isLeft, onEnd) {
      if (things.length === 0) return
      const models = gScene(scene, 'getGModel')!
      const floor = models.objTable[`${gBuildingSceneModelObjType.FLOOR}_${floorId}`] as GroupEntry
      const add = (thing: GTemplateInstance) => gModel.addTemplateInstance(models, floor.m, thing)
      const end = () => {
        gScene(scene, 'forceRender')
        onEnd()
      }
      const isWanted = () => !isLeft()
      afterNextPaint(async () => {
        await loadGlyphs(textsOf(things))
        if (isWanted()) processInChunks(things, add, { isWanted, onEnd: end })
      })
    },
  }
}
