import { afterEach, expect, test, vi } from 'vitest'

// This must come before the imports, which read the page's framework version.
vi.hoisted(() => {
  document.documentElement.dataset['framework'] = '2.4'
})

import { Mesh, type Object3D, Vector3 } from 'three'
import { createGraphModel, createSquareGeometry, createTemplateInstance, vector } from '../../../test/graphModels.ts'
import { gModel } from './gModel.ts'
import type { GroupEntry } from './gModelInst.ts'
import type { GTemplateInstance } from './graphModel.ts'

afterEach(() => vi.restoreAllMocks())

/** Builds a model with a single template instance, which shows a square of 2 by 2 metres. */
function buildInstance(fields: Partial<GTemplateInstance>): GroupEntry {
  const geometry = createSquareGeometry([{ x: 0, side: 2 }])
  const template = { objType: 4, objId: 9, templateType: 'GEOMETRY' as const, geometries: [geometry], texts: [] }
  const models = gModel.createNew()
  const templateInstances = [createTemplateInstance({ objType: 6, objId: 5, ...fields })]
  gModel.setModel(models, createGraphModel([], { templates: [template], templateInstances }))
  models.group.updateMatrixWorld()
  return models.objTable['6_5'] as GroupEntry
}

function findMesh(object: Object3D): Mesh {
  let mesh: Mesh | undefined
  object.traverse(descendant => {
    if (descendant instanceof Mesh) mesh = descendant
  })
  return mesh!
}

/** Converts a point of the template to world coordinates, rounded to centimetres. */
function toWorld({ m: object }: GroupEntry, x: number, y: number): number[] {
  const point = new Vector3(x, y, 0).applyMatrix4(findMesh(object).matrixWorld)
  // Adding 0 turns -0 into 0.
  return point.toArray().map(coordinate => Math.round(coordinate * 100) / 100 + 0)
}

test('moves and rotates the shape of an instance, while the instance itself stays at the origin', () => {
  const chair = buildInstance({
    translation: vector(1, 0),
    rotation: vector(0, 0, Math.PI / 2),
    position: vector(10, 0),
  })
  expect([toWorld(chair, 1, 0), toWorld(chair, 2, 0)]).toEqual([
    [10, 0, 0],
    [10, 1, 0],
  ])
  expect([chair.oP, chair.m.position.toArray()]).toEqual([{ x: 0, y: 0, z: 0 }, [0, 0, 0]])
})

test('mirrors x for a flip along x, and rotates about the fixed axes', () => {
  const flippedChair = buildInstance({ scale: vector(2, 1, 1), flip: { x: true, y: false, z: false } })
  expect(toWorld(flippedChair, 1, 1)).toEqual([-2, 1, 0])
  const rotatedChair = buildInstance({ rotation: vector(Math.PI / 2, 0, Math.PI / 2) })
  expect(toWorld(rotatedChair, 1, 1)).toEqual([0, 1, 1])
})

test('stretches a texture to the size of the shape', () => {
  const { geometry } = findMesh(buildInstance({}).m)
  expect([...geometry.getAttribute('uv').array]).toEqual([0.5, 0.5, 1.5, 0.5, 1.5, 1.5, 0.5, 1.5])
})

test('returns true or false from `hasExtra`', () => {
  const models = gModel.createNew()
  gModel.setModel(models, createGraphModel([], { objType: 2, objId: 1 }))
  const floor = (models.objTable['2_1'] as GroupEntry).m
  gModel.addExtra(models, floor, 'rings', new Mesh())
  expect(['rings', 'names'].map(name => gModel.hasExtra(models, floor, name))).toEqual([true, false])
})
