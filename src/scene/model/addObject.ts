/** Builds the objects of a graph model, with their geometries, template instances, lights and child objects. */

import { AmbientLight, DirectionalLight, Group, type LineSegments, type Mesh, type Object3D } from 'three'
import { lightUnit } from '../core/threeSetup.ts'
import { createDrawable, createFaceGeometry, createLineGeometry, isFaceGeometry, isLineGeometry } from './drawables.ts'
import { createGroupEntry, createMeshEntry, entryIndexOf, type MeshDescription } from './entries.ts'
import { registerEntities } from './geometryParts.ts'
import type { GModelInst } from './gModelInst.ts'
import { type GGeometry, type GLight, type GObject, gViewMode } from './graphModel.ts'
import { toThreeColor } from './materials.ts'
import { isHoverable, newEntryIndex, registerThreeObject } from './objectIndex.ts'
import { addTemplateInstance } from './templates.ts'

/** Builds an object of a graph model with its descendants, and adds it to `parent`. */
export function addObject(models: GModelInst, parent: Object3D, object: GObject): void {
  const { position, geometries, templateInstances, lights, children } = object
  const groupIndex = newEntryIndex(models)
  const group = new Group()
  group.position.copy(position)
  registerThreeObject(models, object, groupIndex, createGroupEntry(group, groupIndex))
  group.userData['extras'] = {}
  const isGroupHoverable = isHoverable(models, object)
  for (const geometry of geometries) addGeometry(models, group, geometry, isGroupHoverable)
  for (const instance of templateInstances) addTemplateInstance(models, group, instance)
  for (const light of lights) addLight(group, light)
  parent.add(group)
  for (const child of children) addObject(models, group, child)
}

function addGeometry(models: GModelInst, group: Object3D, geometry: GGeometry, isGroupHoverable: boolean): void {
  const meshIndex = newEntryIndex(models)
  const mesh = createMesh(models, geometry)
  if (!mesh) {
    console.error(`A geometry of the unknown type "${geometry.type}" isn't drawn.`)
    return
  }
  mesh.layers.set(geometry.viewMode ?? gViewMode.ANY)
  group.add(mesh)

  const meshDescription: MeshDescription = {
    mesh,
    meshIndex,
    groupIndex: entryIndexOf(group),
    materialName: geometry.materialName,
    vertexIndices: mesh.geometry.index!.array,
    vertexColors: copyVertexColors(mesh),
  }
  const entitiesInMesh = registerEntities(models, geometry, meshDescription)
  registerThreeObject(models, geometry, meshIndex, createMeshEntry(meshDescription))
  const isMeshHoverable = isGroupHoverable || [geometry, ...entitiesInMesh].some(entity => isHoverable(models, entity))
  if (isMeshHoverable) models.hoverableMeshesIdxs.push(meshIndex)
}

function createMesh(models: GModelInst, geometry: GGeometry): Mesh | LineSegments | null {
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
