import { afterEach, expect, test, vi } from 'vitest'

// Before the imports, which read the page's version.
vi.hoisted(() => {
  document.documentElement.dataset['framework'] = '2.4'
})

import { Mesh, Vector3 } from 'three'
import { at, instance, modelOf, squares } from '../../../test/smallModel.ts'
import { gModel } from './gModel.ts'
import type { GroupEntry } from './gModelInst.ts'

afterEach(() => vi.restoreAllMocks())

const turned = { translation: at(1, 0), rotation: at(0, 0, Math.PI / 2), position: at(10, 0) }

function build(more: Partial<Parameters<typeof instance>[0]>): GroupEntry {
  const shape = squares([{ x: 0, side: 2 }])
  const template = { objType: 4, objId: 9, templateType: 'GEOMETRY' as const, geometries: [shape], texts: [] }
  const inst = gModel.createNew()
  const chair = instance({ objType: 6, objId: 5, ...more })
  gModel.setModel(inst, modelOf([], { templates: [template], templateInstances: [chair] }))
  inst.group.updateMatrixWorld()
  return inst.objTable['6_5'] as GroupEntry
}

/** Where a point of the template ends in the scene. */
function placed({ m }: GroupEntry, x: number, y: number): number[] {
  let shape: Mesh | undefined
  m.traverse(part => {
    if ('geometry' in part) shape = part as Mesh
  })
  const point = new Vector3(x, y, 0).applyMatrix4(shape!.matrixWorld)
  return point.toArray().map(part => Math.round(part * 100) / 100 + 0)
}

test('a template is moved back, turned and moved on, and its instance stands at 0', () => {
  const chair = build(turned)
  expect([placed(chair, 1, 0), placed(chair, 2, 0)]).toEqual([
    [10, 0, 0],
    [10, 1, 0],
  ])
  expect([chair.oP, chair.m.position.toArray()]).toEqual([{ x: 0, y: 0, z: 0 }, [0, 0, 0]])
})

test('a flip along x mirrors x, and turns are about the fixed axes', () => {
  expect(placed(build({ scale: at(2, 1, 1), flip: { x: true, y: false, z: false } }), 1, 1)).toEqual([-2, 1, 0])
  expect(placed(build({ rotation: at(Math.PI / 2, 0, Math.PI / 2) }), 1, 1)).toEqual([0, 1, 1])
})

test('a texture is as wide as the shape', () => {
  let shape: Mesh | undefined
  build({}).m.traverse(part => {
    if ('geometry' in part) shape = part as Mesh
  })
  expect([...shape!.geometry.getAttribute('uv').array]).toEqual([0.5, 0.5, 1.5, 0.5, 1.5, 1.5, 0.5, 1.5])
})

test('whether an object has an extra is true or false', () => {
  const inst = gModel.createNew()
  gModel.setModel(inst, modelOf([], { objType: 2, objId: 1 }))
  const floor = (inst.objTable['2_1'] as GroupEntry).m
  gModel.addExtra(inst, floor, 'rings', new Mesh())
  expect(['rings', 'names'].map(name => gModel.hasExtra(inst, floor, name))).toEqual([true, false])
})
