/** Builds the objects of a graph model, with their geometries, template instances, lights and child objects. */

import { AmbientLight, DirectionalLight, Group, type LineSegments, type Mesh, type Object3D } from 'three'
import { lightUnit } from '../core/threeSetup.ts'
import { createDrawable, createFaceGeometry, createLineGeometry, isFaceGeometry, isLineGeometry } from './drawables.ts'
import { addPartEntries } from './geometryParts.ts'
import type { GModelInst, ObjectUserData } from './gModelInst.ts'
import { type GGeometry, type GLight, type GObject, gViewMode } from './graphModel.ts'
import { toThreeColor } from './materials.ts'
import { addObjectEntry, createGroupEntry, createMeshEntry, isHoverable, reserveIndex } from './objectIndex.ts'
import { addTemplateInstance } from './templates.ts'

/** Builds an object of a graph model with its descendants, and adds it to `parent`. */
export function addObject(models: GModelInst, parent: Object3D, object: GObject): void {
  const { position, geometries, templateInstances, lights, children } = object
  const index = reserveIndex(models)
  const group = new Group()
  group.position.copy(position)
  addObjectEntry(models, object, index, createGroupEntry(group, index))
  group.userData['extras'] = {}
  const isGroupHoverable = isHoverable(models, object)
  for (const geometry of geometries) addGeometry(models, group, geometry, isGroupHoverable)
  for (const instance of templateInstances) addTemplateInstance(models, group, instance)
  for (const light of lights) addLight(group, light)
  parent.add(group)
  for (const child of children) addObject(models, group, child)
}

function addGeometry(models: GModelInst, group: Object3D, geometry: GGeometry, isGroupHoverable: boolean): void {
  const index = reserveIndex(models)
  const drawable = createGeometryDrawable(models, geometry)
  if (!drawable) {
    console.error(`A geometry of the unknown type "${geometry.type}" isn't drawn.`)
    return
  }
  drawable.layers.set(geometry.viewMode ?? gViewMode.ANY)
  group.add(drawable)

  const { oX: groupIndex } = group.userData as ObjectUserData
  const hasHoverableParts = addMeshEntries(models, geometry, drawable, { groupIndex, meshIndex: index })
  const isMeshHoverable = isGroupHoverable || hasHoverableParts || isHoverable(models, geometry)
  if (isMeshHoverable) models.hoverableMeshesIdxs.push(index)
}

/** Adds the entries of a mesh and its parts. Returns whether pointer events are raised for at least one part. */
function addMeshEntries(
  models: GModelInst,
  geometry: GGeometry,
  mesh: Mesh | LineSegments,
  indices: { groupIndex: number; meshIndex: number },
): boolean {
  const originalColors = copyVertexColors(mesh)
  const vertexIndices = mesh.geometry.index!.array
  const hasHoverableParts = addPartEntries(models, geometry, { ...indices, vertexIndices, originalColors })
  const meshEntry = createMeshEntry(mesh, { ...indices, originalColors, originalMaterialName: geometry.materialName })
  addObjectEntry(models, geometry, indices.meshIndex, meshEntry)
  return hasHoverableParts
}

/** Creates the mesh or the lines of a geometry, or returns null if the geometry has an unknown type. */
function createGeometryDrawable(models: GModelInst, geometry: GGeometry): Mesh | LineSegments | null {
  const { materialName } = geometry
  if (isFaceGeometry(geometry)) return createDrawable(models, createFaceGeometry([geometry]), materialName, 'mesh')
  if (isLineGeometry(geometry)) return createDrawable(models, createLineGeometry([geometry]), materialName, 'line')
  return null
}

function copyVertexColors({ geometry }: Mesh | LineSegments): Float32Array | null {
  const colors = geometry.getAttribute('color')
  return colors ? (colors.array.slice() as Float32Array) : null
}

function addLight(group: Object3D, { type, color, intensity, position, target }: GLight): void {
  if (type === 'AMBIENT') group.add(new AmbientLight(toThreeColor(color), intensity * lightUnit))
  if (type === 'DIRECTIONAL') {
    const light = new DirectionalLight(toThreeColor(color), intensity * lightUnit)
    light.position.copy(position)
    light.target.position.copy(target)
    // The light's target must be in the same group, because its position is relative to the group.
    group.add(light, light.target)
  }
}
