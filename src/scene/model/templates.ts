/** Builds templates, such as a type of chair, and the instances of templates, which share the template's geometries. */

import { type BufferGeometry, Group, type Object3D } from 'three'
import { createDrawable, createFaceGeometry, createLineGeometry, isFaceGeometry, isLineGeometry } from './drawables.ts'
import { createGroupEntry, entryIndexOf } from './entries.ts'
import { createFbxModel, measureHighestZ } from './fbx.ts'
import type { GModelInst, PreparedTemplate } from './gModelInst.ts'
import type { GGeometry, GTemplate, GTemplateInstance } from './graphModel.ts'
import { createInstanceText } from './instanceTexts.ts'
import { modelBehaviour } from './modelBehaviour.ts'
import { isHoverable, newEntryIndex, registerThreeObject, removeModel } from './objectIndex.ts'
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

/** Merges geometries with the same material. Returns them by the name of the material, or null if there are none. */
function mergeByMaterial<Geometry extends GGeometry>(
  geometries: readonly Geometry[],
  merge: (geometries: readonly Geometry[]) => BufferGeometry,
): Record<string, BufferGeometry> | null {
  if (geometries.length === 0) return null
  const mergedGeometries: Record<string, BufferGeometry> = {}
  const materialNames = new Set(geometries.map(({ materialName }) => materialName))
  for (const name of materialNames) {
    mergedGeometries[name] = merge(geometries.filter(({ materialName }) => materialName === name))
  }
  return mergedGeometries
}

/**
 * Adds an instance of a template to `parent`. An earlier instance with the same type and id is removed. Instances
 * without a type are drawn, but scripts can't find them, and they raise no pointer events.
 */
export function addTemplateInstance(models: GModelInst, parent: Object3D, instance: GTemplateInstance): void {
  const { objType, objId } = instance
  if (objType && objId) removeModel(models, objType, objId)
  const group = createInstanceGroup(models, instance)
  parent.add(group)
  if (objType) registerInstance(models, parent, group, instance)
}

function registerInstance(models: GModelInst, parent: Object3D, group: Group, instance: GTemplateInstance): void {
  const index = newEntryIndex(models)
  registerThreeObject(models, instance, index, createGroupEntry(group, entryIndexOf(parent)))
  if (isHoverable(models, instance)) models.hoverableMeshesIdxs.push(index)
}

function createInstanceGroup(models: GModelInst, instance: GTemplateInstance): Group {
  const template = findTemplate(models, instance)
  const isFbxModel = template.fbxModel !== null
  const content = new Group()
  addShapes(models, content, template)
  addTexts(models, content, template, instance)
  placeInstance(content, instance, isFbxModel)

  const hasOuterGroup = modelBehaviour.hasOuterInstanceGroups && !isFbxModel
  const instanceGroup = hasOuterGroup ? new Group().add(content) : content
  return Object.assign(instanceGroup, { isTemplate: true })
}

const emptyTemplate: PreparedTemplate = {
  faceGeometriesPerMaterialName: null,
  lineGeometriesPerMaterialName: null,
  fbxModel: null,
  texts: [],
}

/**
 * Returns the template of an instance. If the template is missing, returns an empty one, so that texts are still shown.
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

/** Adds the texts of the template and of the instance. Texts on FBX models are lifted to the top of the model. */
function addTexts(
  models: GModelInst,
  object: Object3D,
  { texts, fbxModel }: PreparedTemplate,
  instance: GTemplateInstance,
): void {
  const elevation = fbxModel ? measureHighestZ(fbxModel) : 0
  for (const text of [...texts, ...instance.texts]) {
    const mesh = createInstanceText(models, text, instance.rotation.z, elevation)
    if (mesh) object.add(mesh)
  }
}
