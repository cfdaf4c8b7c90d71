/** Shapes that stand on a floor many times: each is read once, and its instances share it. */
import { type BufferGeometry, Group, Mesh, type Object3D } from 'three'
import { createDrawable, createFaceGeometry, createLineGeometry, isFaceGeometry, isLineGeometry } from './drawables.ts'
import { createFbxModel, topOf } from './fbx.ts'
import { type GModelInst, gModelType, type PreparedTemplate } from './gModelInst.ts'
import type { GGeometry, GTemplate, GTemplateInstance, GText } from './graphModel.ts'
import { modelForm } from './modelForm.ts'
import { indexObject, isHoverable, removeModel, takeIndex } from './objectIndex.ts'
import { anchorOf, isUpsideDown, placeInstance, placeModelInstance, placeText } from './placement.ts'
import { createTextGeometry } from './textGeometry.ts'

export function addTemplate(inst: GModelInst, template: GTemplate): void {
  const key = `${template.objType}_${template.objId}`
  if (inst.templates[key]) return
  const { templateType, geometries, texts } = template
  const shapes = templateType === 'GEOMETRY' ? geometries : []
  const fbxModel = templateType === 'FBX_MODEL' ? createFbxModel(template) : null
  inst.templates[key] = {
    faceGeometriesPerMaterialName: joinedByMaterial(shapes.filter(isFaceGeometry), createFaceGeometry),
    lineGeometriesPerMaterialName: joinedByMaterial(shapes.filter(isLineGeometry), createLineGeometry),
    fbxModel,
    texts,
  }
}

function joinedByMaterial<Geometry extends GGeometry>(
  geometries: Geometry[],
  join: (geometries: Geometry[]) => BufferGeometry,
): Record<string, BufferGeometry> | null {
  if (geometries.length === 0) return null
  const byMaterial = new Map<string, Geometry[]>()
  for (const geometry of geometries) {
    byMaterial.set(geometry.materialName, [...(byMaterial.get(geometry.materialName) ?? []), geometry])
  }
  return Object.fromEntries([...byMaterial].map(([name, each]) => [name, join(each)]))
}

/** Without its template, an instance still stands in its place, with its own texts. */
const shapeless: PreparedTemplate = {
  faceGeometriesPerMaterialName: null,
  lineGeometriesPerMaterialName: null,
  fbxModel: null,
  texts: [],
}

/** An instance with a type is found by it; with an id too, it takes the place of an earlier one. */
export function addTemplateInstance(inst: GModelInst, parent: Object3D, instance: GTemplateInstance): void {
  const { objType, objId, templateObjType, templateObjId } = instance
  if (objType && objId) removeModel(inst, objType, objId)
  const template = inst.templates[`${templateObjType}_${templateObjId}`]
  const index = objType ? takeIndex(inst) : null
  const container = Object.assign(new Group(), { isTemplate: true })
  if (!template) console.error(`There is no template ${templateObjType}_${templateObjId}.`)
  addPlaced(inst, container, template ?? shapeless, instance)
  parent.add(container)
  if (index === null) return
  if (isHoverable(inst, instance)) inst.hoverableMeshesIdxs.push(index)
  const { x, y, z } = container.position
  indexObject(inst, container, instance, index, {
    mT: gModelType.GROUP,
    iG: parent.userData['oX'],
    oP: { x, y, z },
    nP: {},
    fC: null,
    tC: null,
    m: container,
  })
}

function addPlaced(inst: GModelInst, container: Group, template: PreparedTemplate, instance: GTemplateInstance): void {
  if (!modelForm.placesVertices) {
    addParts(inst, container, template, instance)
    placeInstance(container, instance)
  } else if (template.fbxModel) {
    addParts(inst, container, template, instance)
    placeModelInstance(container, instance)
  } else {
    const shape = new Group()
    addParts(inst, shape, template, instance)
    placeInstance(shape, instance)
    container.add(shape)
  }
}

function addParts(inst: GModelInst, container: Group, template: PreparedTemplate, instance: GTemplateInstance): void {
  const { faceGeometriesPerMaterialName, lineGeometriesPerMaterialName, fbxModel, texts } = template
  for (const [name, geometry] of Object.entries(faceGeometriesPerMaterialName ?? {})) {
    container.add(createDrawable(inst, geometry, name, 'mesh'))
  }
  for (const [name, geometry] of Object.entries(lineGeometriesPerMaterialName ?? {})) {
    container.add(createDrawable(inst, geometry, name, 'line'))
  }
  if (fbxModel) container.add(fbxModel.clone())
  const ground = fbxModel ? topOf(fbxModel) : 0
  for (const text of [...texts, ...instance.texts]) {
    const mesh = newText(inst, text, instance.rotation.z, ground)
    if (mesh) container.add(mesh)
  }
}

/** A text is always read from the left or from the right, never upside down. On a model, it lies on its top. */
function newText(inst: GModelInst, text: GText, turnOfInstance: number, ground: number): Mesh | null {
  const { outputValue, scale, rotation, color } = text
  if (!inst.font || !outputValue?.trim()) return null
  const line = { text: outputValue, size: 1.2, x: 0, y: 0, z: 0, color: [color.r, color.g, color.b] as const }
  const geometry = createTextGeometry(inst.font, [line])
  if (isUpsideDown(turnOfInstance + rotation.z)) {
    const { width, height } = sizeOf(geometry)
    geometry.rotateZ(Math.PI).translate(width, height, 0)
  }
  geometry.scale(scale.x, scale.y, scale.z)
  const anchor = anchorOf(sizeOf(geometry), text)
  const mesh = new Mesh(geometry, inst.textMaterial)
  placeText(mesh, geometry, text, anchor, ground)
  return mesh
}

function sizeOf(geometry: BufferGeometry): { width: number; height: number } {
  geometry.computeBoundingBox()
  const { min, max } = geometry.boundingBox!
  return { width: max.x - min.x, height: max.y - min.y }
}
