/**
 * Builds three.js objects from the server's graph models, and finds them again by type and id. All functions receive
 * the `GModelInst` of a scene, which contains these objects. Scripts call the functions as `$.gModel`.
 */

import { Group } from 'three'
import type { Font } from 'three/examples/jsm/loaders/FontLoader.js'
import { addObject } from './addObject.ts'
import { addExtra, getExtra, getExtras, hasExtra, removeExtra } from './extras.ts'
import { uvBoxSizeDefault } from './geometryArrays.ts'
import { type GModelInst, gModelType, type Hoverable } from './gModelInst.ts'
import { type GModel, gViewMode } from './graphModel.ts'
import { addMaterial, addTexture, createTextMaterial } from './materials.ts'
import { addHoverables, findGroup, getObjIdsOfObjType, getObjsOfObjType, removeModel } from './objectIndex.ts'
import { addTemplate, addTemplateInstance } from './templates.ts'

export const gModel = {
  uvBoxSizeDefault,
  modelType: gModelType,
  viewMode: gViewMode,
  createNew: createGModelInst,
  setModel,
  appendModel,
  addObject,
  addTexture,
  addMaterial,
  addTemplate,
  addTemplateInstance,
  removeModel,
  getObjIdsOfObjType,
  getObjsOfObjType,
  addExtra,
  hasExtra,
  getExtra,
  getExtras,
  removeExtra,
}

function createGModelInst(): GModelInst {
  return {
    textures: createRecordWithoutPrototype(),
    materials: createRecordWithoutPrototype(),
    templates: createRecordWithoutPrototype(),
    group: new Group(),
    hoverableMeshesIdxs: [],
    hoverableExtras: {},
    hoverables: [],
    objTable: {},
    idxTable: {},
    _objIdxCounter: 0,
    requestRender() {},
  }
}

/**
 * Returns a record without inherited fields. Otherwise, a material called `constructor` would seem to exist already.
 */
const createRecordWithoutPrototype = () => Object.create(null)

/**
 * Builds the scene's first model. The `hoverables` list isn't copied: if the caller adds entries to it later, they also
 * apply to the models that `appendModel` adds.
 */
function setModel(models: GModelInst, model: GModel, hoverables?: Hoverable[], font?: Font): void {
  models.hoverables = Array.isArray(hoverables) ? hoverables : []
  if (font) models.font = font
  models.textMaterial = createTextMaterial()
  addSharedResources(models, model)
  addObject(models, models.group, model)
}

/**
 * Adds another model, such as a floor. If a parent's type and id are given, the model becomes a child of that object.
 */
function appendModel(
  models: GModelInst,
  model: GModel,
  hoverablesToAppend?: Hoverable[] | null,
  parentObjType?: number | null,
  parentObjId?: number | null,
): void {
  if (Array.isArray(hoverablesToAppend)) addHoverables(models, hoverablesToAppend)
  addSharedResources(models, model)
  const hasParent = parentObjType != null && parentObjId != null
  const parent = hasParent ? findGroup(models, parentObjType, parentObjId) : models.group
  if (parent) addObject(models, parent, model)
  else console.error('Can only append model to parent of GROUP model type.')
}

/**
 * Adds what the objects of a model refer to by name or id. Textures come first, because the materials refer to them.
 */
function addSharedResources(models: GModelInst, { textures, materials, templates }: GModel): void {
  for (const texture of textures) addTexture(models, texture)
  for (const material of materials) addMaterial(models, material)
  for (const template of templates) addTemplate(models, template)
}
