/**
 * Builds the server's graph models into scene objects, and finds what it has built. What a scene holds of its models is
 * one `GModelInst`; every function works on the one that it is given.
 */
import { Group, type Object3D } from 'three'
import type { Font } from 'three/examples/jsm/loaders/FontLoader.js'
import { addObject } from './addObject.ts'
import { addExtra, getExtra, getExtras, hasExtra, removeExtra } from './extras.ts'
import { type GModelInst, gModelType, type Hoverable } from './gModelInst.ts'
import { type GModel, gViewMode } from './graphModel.ts'
import { addMaterial, addTexture, newTextMaterial } from './materials.ts'
import { addHoverables, getObjIdsOfObjType, getObjsOfObjType, removeModel } from './objectIndex.ts'
import { uvBoxSizeDefault } from './readGeometry.ts'
import { addTemplate, addTemplateInstance } from './templates.ts'

export const gModel = {
  uvBoxSizeDefault,
  modelType: gModelType,
  viewMode: gViewMode,
  createNew,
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

function createNew(): GModelInst {
  return {
    textures: byName(),
    materials: byName(),
    templates: byName(),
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

/** The server chooses the names, so none of them may mean anything already. */
const byName = () => Object.create(null)

/** The list of hoverables stays the caller's own: what is added to it later counts for later models. */
function setModel(inst: GModelInst, model: GModel, hoverables?: Hoverable[], font?: Font): void {
  inst.hoverables = Array.isArray(hoverables) ? hoverables : []
  if (font) inst.font = font
  inst.textMaterial = newTextMaterial()
  addShared(inst, model)
  addObject(inst, inst.group, model)
}

function appendModel(
  inst: GModelInst,
  model: GModel,
  hoverablesToAppend?: Hoverable[] | null,
  parentObjType?: number | null,
  parentObjId?: number | null,
): void {
  if (Array.isArray(hoverablesToAppend)) addHoverables(inst, hoverablesToAppend)
  addShared(inst, model)
  const isPlaced = parentObjType != null && parentObjId != null
  const parent = isPlaced ? groupOf(inst, `${parentObjType}_${parentObjId}`) : inst.group
  if (parent) addObject(inst, parent, model)
  else console.error('Can only append model to parent of GROUP model type.')
}

function groupOf(inst: GModelInst, key: string): Object3D | null {
  const entry = inst.objTable[key]
  return entry?.mT === gModelType.GROUP ? entry.m : null
}

/** What geometries name has to be there before them, and textures before the materials that show them. */
function addShared(inst: GModelInst, { textures, materials, templates }: GModel): void {
  for (const texture of textures) addTexture(inst, texture)
  for (const material of materials) addMaterial(inst, material)
  for (const template of templates) addTemplate(inst, template)
}
