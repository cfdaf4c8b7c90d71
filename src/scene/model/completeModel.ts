/**
 * Adds the lists, vectors and colours that servers leave out of graph models or send as null, so that other code
 * needn't check for them. Vertices aren't checked, because a floor has hundreds of thousands of them.
 */

import { validRecords } from '../../catalogue/responseContent.ts'
import type { GColor, GGeometry, GLight, GModel, GObject, GTemplateInstance, GText, GVector3 } from './graphModel.ts'

/** Adds missing lists, vectors and colours to the model itself, not to a copy, and returns the model. */
export function completeModel(model: GModel): GModel {
  model.textures = validRecords(model.textures)
  model.materials = validRecords(model.materials)
  model.templates = validRecords(model.templates)
  for (const material of model.materials) {
    if (material.color) material.color = completeColor(material.color)
  }
  for (const template of model.templates) {
    completeGeometries(template)
    completeTexts(template)
  }
  completeObject(model)
  return model
}

function completeObject(object: GObject): void {
  object.position = completeVector(object.position)
  completeGeometries(object)
  object.templateInstances = validRecords(object.templateInstances)
  object.lights = validRecords(object.lights)
  object.children = validRecords(object.children)
  object.templateInstances.forEach(completeInstance)
  object.lights.forEach(completeLight)
  object.children.forEach(completeObject)
}

function completeGeometries(objectOrTemplate: { geometries: GGeometry[] }): void {
  objectOrTemplate.geometries = validRecords(objectOrTemplate.geometries)
  for (const geometry of objectOrTemplate.geometries) {
    // Triangles and line segments refer to vertices. If the vertices are missing, the triangles and segments are
    // removed, too.
    if (!geometry.vertices) Object.assign(geometry, { vertices: [], faces: [], segments: [] })
    else if (geometry.type === 'FACE_GEOMETRY') geometry.faces ??= []
    else geometry.segments ??= []
  }
}

function completeInstance(instance: GTemplateInstance): void {
  instance.scale = completeVector(instance.scale, 1)
  instance.flip ??= { x: false, y: false, z: false }
  instance.translation = completeVector(instance.translation)
  instance.rotation = completeVector(instance.rotation)
  instance.position = completeVector(instance.position)
  completeTexts(instance)
}

function completeTexts(templateOrInstance: { texts: GText[] }): void {
  templateOrInstance.texts = validRecords(templateOrInstance.texts)
  for (const text of templateOrInstance.texts) {
    text.scale = completeVector(text.scale, 1)
    text.rotation = completeVector(text.rotation)
    text.position = completeVector(text.position)
    text.color = completeColor(text.color)
  }
}

function completeLight(light: GLight): void {
  light.color = completeColor(light.color, 1)
  light.intensity ??= 1
  light.position = completeVector(light.position)
  light.target = completeVector(light.target)
}

function completeVector(vector: GVector3 | null | undefined, defaultValue = 0): GVector3 {
  return { x: vector?.x ?? defaultValue, y: vector?.y ?? defaultValue, z: vector?.z ?? defaultValue }
}

function completeColor(color: GColor | null | undefined, defaultValue = 0): GColor {
  return { r: color?.r ?? defaultValue, g: color?.g ?? defaultValue, b: color?.b ?? defaultValue }
}
