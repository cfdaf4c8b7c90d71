/**
 * Builds the objects of a graph model with everything in them, and adds their entries to the scene's table of objects.
 */

import { AmbientLight, DirectionalLight, Group, type LineSegments, type Mesh, type Object3D } from 'three'
import { lightUnit } from '../core/threeSetup.ts'
import { createDrawable, createFaceGeometry, createLineGeometry, isFaceGeometry, isLineGeometry } from './drawables.ts'
import { addPartEntries } from './geometryParts.ts'
import { type GModelInst, gModelType } from './gModelInst.ts'
import { type GGeometry, type GLight, type GObject, gViewMode } from './graphModel.ts'
import { toThreeColor } from './materials.ts'
import { addObjectEntry, isHoverable, takeIndex } from './objectIndex.ts'
import { addTemplateInstance } from './templates.ts'

/** Builds the object and its descendants as children of `parent`. */
export function addObject(models: GModelInst, parent: Object3D, object: GObject): void {
  const { position, geometries, templateInstances, lights, children } = object
  const index = takeIndex(models)
  const group = new Group()
  group.position.copy(position)
  addObjectEntry(models, group, object, index, {
    mT: gModelType.GROUP,
    iG: index,
    oP: { ...position },
    nP: {},
    fC: null,
    tC: null,
    m: group,
  })
  group.userData['extras'] = {}
  const isGroupHoverable = isHoverable(models, object)
  for (const geometry of geometries) addGeometry(models, group, geometry, isGroupHoverable)
  for (const instance of templateInstances) addTemplateInstance(models, group, instance)
  for (const light of lights) addLight(group, light)
  parent.add(group)
  for (const child of children) addObject(models, group, child)
}

function addGeometry(models: GModelInst, group: Object3D, geometry: GGeometry, isGroupHoverable: boolean): void {
  const index = takeIndex(models)
  const drawable = createGeometryDrawable(models, geometry)
  if (!drawable) {
    console.error(`A geometry of the unknown type "${geometry.type}" isn't drawn.`)
    return
  }
  const groupIndex = group.userData['oX']
  const vertexIndices = drawable.geometry.index!.array
  const originalColors = copyVertexColors(drawable)
  const mesh = { groupIndex, meshIndex: index, vertexIndices, originalColors }
  const hasHoverableParts = addPartEntries(models, geometry, mesh)
  drawable.layers.set(geometry.viewMode ?? gViewMode.ANY)
  addObjectEntry(models, drawable, geometry, index, {
    mT: gModelType.MESH,
    iG: groupIndex,
    iM: index,
    oP: { x: 0, y: 0, z: 0 },
    nP: {},
    oC: originalColors,
    oM: geometry.materialName,
    fC: null,
    tC: null,
    m: drawable,
  })
  group.add(drawable)
  if (isGroupHoverable || hasHoverableParts || isHoverable(models, geometry)) models.hoverableMeshesIdxs.push(index)
}

/** Returns null if the geometry has an unknown type. */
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
    // The target must be in the same group. Otherwise, its position would be relative to the origin of the scene.
    group.add(light, light.target)
  }
}
