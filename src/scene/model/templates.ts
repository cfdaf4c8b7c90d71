/** Builds templates, such as a type of chair, and their instances. The instances of a template share its geometries. */

import { type BufferGeometry, Group, type Object3D } from 'three'
import { createDrawable, createFaceGeometry, createLineGeometry, isFaceGeometry, isLineGeometry } from './drawables.ts'
import { createFbxModel, measureTop } from './fbx.ts'
import type { GModelInst, ObjectUserData, PreparedTemplate } from './gModelInst.ts'
import type { GGeometry, GTemplate, GTemplateInstance } from './graphModel.ts'
import { createInstanceText } from './instanceTexts.ts'
import { modelForm } from './modelForm.ts'
import { addObjectEntry, createGroupEntry, isHoverable, removeModel, takeIndex } from './objectIndex.ts'
import { placeInstance } from './placement.ts'

export function addTemplate(models: GModelInst, template: GTemplate): void {
  const key = `${template.objType}_${template.objId}`
  if (models.templates[key]) return
  const geometries = template.templateType === 'GEOMETRY' ? template.geometries : []
  models.templates[key] = {
    faceGeometriesPerMaterialName: mergeByMaterial(geometries.filter(isFaceGeometry), createFaceGeometry),
    lineGeometriesPerMaterialName: mergeByMaterial(geometries.filter(isLineGeometry), createLineGeometry),
    fbxModel: template.templateType === 'FBX_MODEL' ? createFbxModel(template) : null,
    texts: template.texts,
  }
}

/** Merges the geometries that have the same material. Returns null if there are no geometries. */
function mergeByMaterial<Geometry extends GGeometry>(
  geometries: readonly Geometry[],
  merge: (geometries: readonly Geometry[]) => BufferGeometry,
): Record<string, BufferGeometry> | null {
  if (geometries.length === 0) return null
  const geometriesByMaterial = new Map<string, Geometry[]>()
  for (const geometry of geometries) {
    const sameMaterial = geometriesByMaterial.get(geometry.materialName) ?? []
    geometriesByMaterial.set(geometry.materialName, [...sameMaterial, geometry])
  }
  return Object.fromEntries([...geometriesByMaterial].map(([materialName, group]) => [materialName, merge(group)]))
}

/**
 * Adds an instance of a template to `parent`. If it has a type and an id, it replaces an earlier instance with the same
 * ones. Instances without a type are drawn, but scripts and pointer events don't find them.
 */
export function addTemplateInstance(models: GModelInst, parent: Object3D, instance: GTemplateInstance): void {
  const { objType, objId } = instance
  if (objType && objId) removeModel(models, objType, objId)
  const object = createInstanceObject(models, instance)
  parent.add(object)
  if (objType) addInstanceEntry(models, parent, object, instance)
}

function addInstanceEntry(models: GModelInst, parent: Object3D, object: Group, instance: GTemplateInstance): void {
  const index = takeIndex(models)
  const { oX: parentIndex } = parent.userData as ObjectUserData
  addObjectEntry(models, instance, index, createGroupEntry(object, parentIndex))
  if (isHoverable(models, instance)) models.hoverableMeshesIdxs.push(index)
}

/** Creates the object of an instance, with the template's shape and the texts, and puts it in its place. */
function createInstanceObject(models: GModelInst, instance: GTemplateInstance): Group {
  const object = Object.assign(new Group(), { isTemplate: true })
  const template = findTemplate(models, instance)
  const isFbxModel = template.fbxModel !== null
  const staysAtOrigin = modelForm.keepsInstancesAtOrigin && !isFbxModel
  const placedObject = staysAtOrigin ? new Group() : object
  addShapes(models, placedObject, template)
  addTexts(models, placedObject, template, instance)
  placeInstance(placedObject, instance, isFbxModel)
  if (staysAtOrigin) object.add(placedObject)
  return object
}

const emptyTemplate: PreparedTemplate = {
  faceGeometriesPerMaterialName: null,
  lineGeometriesPerMaterialName: null,
  fbxModel: null,
  texts: [],
}

/**
 * Returns the instance's template. If there is none, returns an empty one: the instance then shows only its own texts.
 */
function findTemplate(models: GModelInst, { templateObjType, templateObjId }: GTemplateInstance): PreparedTemplate {
  const template = models.templates[`${templateObjType}_${templateObjId}`]
  if (!template) console.error(`There is no template ${templateObjType}_${templateObjId}.`)
  return template ?? emptyTemplate
}

function addShapes(models: GModelInst, object: Object3D, template: PreparedTemplate): void {
  const { faceGeometriesPerMaterialName, lineGeometriesPerMaterialName, fbxModel } = template
  for (const [materialName, geometry] of Object.entries(faceGeometriesPerMaterialName ?? {})) {
    object.add(createDrawable(models, geometry, materialName, 'mesh'))
  }
  for (const [materialName, geometry] of Object.entries(lineGeometriesPerMaterialName ?? {})) {
    object.add(createDrawable(models, geometry, materialName, 'line'))
  }
  if (fbxModel) object.add(fbxModel.clone())
}

/** Adds the texts of the template and those of the instance. If there is an FBX model, they are on top of it. */
function addTexts(
  models: GModelInst,
  object: Object3D,
  { texts, fbxModel }: PreparedTemplate,
  instance: GTemplateInstance,
): void {
  const height = fbxModel ? measureTop(fbxModel) : 0
  for (const text of [...texts, ...instance.texts]) {
    const mesh = createInstanceText(models, text, instance.rotation.z, height)
    if (mesh) object.add(mesh)
  }
}
