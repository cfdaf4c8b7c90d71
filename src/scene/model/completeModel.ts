/**
 * Servers leave out what is empty, or send null for it. Whatever reads a model counts on its lists and places, so they
 * are filled in here, where it comes in: what is missing costs no more than the thing that it belongs to. Single vertices
 * aren't looked at, since a floor has hundreds of thousands.
 */
import { validRecords } from '../../catalogue/responseContent.ts'
import type { GColor, GGeometry, GLight, GModel, GObject, GTemplateInstance, GText, GVector3 } from './graphModel.ts'

export function completeModel(model: GModel): GModel {
  model.textures = validRecords(model.textures)
  model.materials = validRecords(model.materials)
  for (const material of model.materials) material.color &&= color(material.color)
  model.templates = validRecords(model.templates)
  for (const template of model.templates) {
    completeGeometries(template)
    completeTexts(template)
  }
  completeObject(model)
  return model
}

function completeObject(object: GObject): void {
  object.position = vector(object.position)
  completeGeometries(object)
  object.templateInstances = validRecords(object.templateInstances)
  object.lights = validRecords(object.lights)
  object.children = validRecords(object.children)
  object.templateInstances.forEach(completeInstance)
  object.lights.forEach(completeLight)
  object.children.forEach(completeObject)
}

/** Without vertices there is nothing that triangles or lines could lie between. */
function completeGeometries(holder: { geometries: GGeometry[] }): void {
  holder.geometries = validRecords(holder.geometries)
  for (const geometry of holder.geometries) {
    if (!geometry.vertices) Object.assign(geometry, { vertices: [], faces: [], segments: [] })
    else if (geometry.type === 'FACE_GEOMETRY') geometry.faces ??= []
    else geometry.segments ??= []
  }
}

function completeInstance(instance: GTemplateInstance): void {
  instance.scale = vector(instance.scale, 1)
  instance.flip ??= { x: false, y: false, z: false }
  instance.translation = vector(instance.translation)
  instance.rotation = vector(instance.rotation)
  instance.position = vector(instance.position)
  completeTexts(instance)
}

function completeTexts(holder: { texts: GText[] }): void {
  holder.texts = validRecords(holder.texts)
  for (const text of holder.texts) {
    text.scale = vector(text.scale, 1)
    text.rotation = vector(text.rotation)
    text.position = vector(text.position)
    text.color = color(text.color)
  }
}

function completeLight(light: GLight): void {
  light.color = color(light.color, 1)
  light.intensity ??= 1
  light.position = vector(light.position)
  light.target = vector(light.target)
}

function vector(given: GVector3 | null | undefined, missing = 0): GVector3 {
  return { x: given?.x ?? missing, y: given?.y ?? missing, z: given?.z ?? missing }
}

function color(given: GColor | null | undefined, missing = 0): GColor {
  return { r: given?.r ?? missing, g: given?.g ?? missing, b: given?.b ?? missing }
}
