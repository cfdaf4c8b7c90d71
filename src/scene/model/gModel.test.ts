import { Box3, type DirectionalLight, LineSegments, Mesh, type MeshPhongMaterial, Vector3 } from 'three'
import { afterEach, expect, test, vi } from 'vitest'
import { at, instance, object } from '../../../test/smallModel.ts'
import { boldFont } from './fonts.ts'
import { gModel } from './gModel.ts'
import type { GModelInst, GroupEntry, Hoverable, MeshEntry } from './gModelInst.ts'
import type { GFaceGeometry, GMaterial, GModel, GObject, GTemplate, GTemplateInstance } from './graphModel.ts'

const noErrors = () => vi.spyOn(console, 'error').mockImplementation(() => {})

afterEach(() => vi.restoreAllMocks())

const model = (more: Partial<GModel> = {}): GModel => ({
  ...object(),
  textures: [],
  materials: [],
  templates: [],
  ...more,
})

/** A triangle for each of the ids. */
function faces(ids: (number | undefined)[], more: Partial<GFaceGeometry> = {}): GFaceGeometry {
  const c = { r: 0, g: 0.5, b: 1 }
  const corners = [at(0, 0, 0), at(1, 0, 0), at(0, 1, 0)]
  return {
    type: 'FACE_GEOMETRY',
    materialName: 'floor',
    vertices: ids.flatMap(i => corners.map(p => ({ p, n: at(0, 0, 1), c, t: 3, i: i ?? 0 }))),
    faces: ids.map((objId, face) => ({
      a: face * 3,
      b: face * 3 + 1,
      c: face * 3 + 2,
      ...(objId && { objType: 3, objId }),
    })),
    ...more,
  }
}

function material(name: string, more: Partial<GMaterial> = {}): GMaterial {
  const usual = { vertexColors: false, color: null, transparent: false, opacity: null, side: null, texture: null }
  return { name, type: 'MESH', ...usual, ...more }
}

const chair: GTemplate = { objType: 4, objId: 9, templateType: 'GEOMETRY', geometries: [faces([undefined])], texts: [] }

function build(more: Partial<GModel>, hoverables: Hoverable[] = []): GModelInst {
  const inst = gModel.createNew()
  gModel.setModel(inst, model(more), hoverables, boldFont)
  return inst
}

/** Where a point of the thing lands in the scene. */
function placeOf(inst: GModelInst, key: string, { x, y, z }: { x: number; y: number; z: number }): number[] {
  const { m } = inst.objTable[key] as GroupEntry
  m.updateWorldMatrix(true, true)
  return m
    .localToWorld(new Vector3(x, y, z))
    .toArray()
    .map(each => expect.closeTo(each, 5)) as unknown as number[]
}

test('things are found by type and id, and numbered in the order of the model', () => {
  const inst = build({ objType: 1, objId: 5, geometries: [faces([17, 17, 18])] }, [{ objType: 3 }])
  expect(inst.idxTable).toEqual({ 0: '1_5', 1: '-1', 2: '3_17', 3: '3_18' })
  expect(inst.objTable['3_17']).toMatchObject({ mT: gModel.modelType.FACES, iG: 0, iM: 1, iF: 2 })
  expect(inst.objTable['3_17']!.m).toMatchObject([{ iA: 0, iC: 2, bCA: [0, 0.5, 1], fCA: null }, { iA: 3 }])
  expect(gModel.getObjIdsOfObjType(inst, 3)).toEqual([17, 18])
  expect(inst.hoverableMeshesIdxs).toEqual([1])
})

test.each<[string, Partial<GObject>, Hoverable[], number[]]>([
  ['an object makes its geometries tappable', { objType: 2, objId: 5, geometries: [faces([])] }, [{ objType: 2 }], [1]],
  [
    'a geometry makes itself tappable',
    { geometries: [faces([], { objType: 3, objId: 8 })] },
    [{ objType: 3, objId: 8 }],
    [1],
  ],
  ['another id is not meant', { geometries: [faces([], { objType: 3, objId: 8 })] }, [{ objType: 3, objId: 9 }], []],
  [
    'an object leaves its instances alone',
    { objType: 2, objId: 5, templateInstances: [instance()] },
    [{ objType: 2 }],
    [],
  ],
])('%s', (_rule, more, hoverables, indices) => {
  expect(build({ ...more, templates: [chair] }, hoverables).hoverableMeshesIdxs).toEqual(indices)
})

test('a floor is hung below its building, and shares its materials', () => {
  const inst = build({ objType: 1, objId: 5, position: at(10, 0, 0), materials: [material('floor', { opacity: 0.5 })] })
  const floor = model({
    objType: 2,
    objId: 7,
    position: at(0, 0, 3),
    geometries: [faces([], { objType: 3, objId: 70_000, viewMode: 2 })],
  })
  gModel.appendModel(inst, { ...floor, materials: [material('floor')] }, null, 1, 5)
  expect(placeOf(inst, '2_7', at(1, 1, 1))).toEqual([11, 1, 4])
  const room = inst.objTable['3_70000'] as MeshEntry
  expect(room.m.material).toMatchObject({ opacity: 0.5 })
  expect(room.m.layers.mask).toBe(1 << 2)
})

test('a model finds no place below a single geometry', () => {
  const error = noErrors()
  const inst = build({ geometries: [faces([], { objType: 3, objId: 8 })] })
  gModel.appendModel(inst, model({ objType: 2, objId: 7, materials: [material('wall')] }), null, 3, 8)
  expect(error).toHaveBeenCalledWith('Can only append model to parent of GROUP model type.')
  expect(inst.objTable['2_7']).toBeUndefined()
  expect(inst.materials['wall']).toBeDefined()
})

test.each<[string, Partial<GTemplateInstance>, number[]]>([
  ['turned', { rotation: at(0, 0, Math.PI / 2), position: at(10, 0, 0) }, [10, 1, 0]],
  ['turned about two axes', { rotation: at(Math.PI / 2, 0, Math.PI / 2), position: at(10, 0, 0) }, [10, 0, 1]],
  [
    'larger and flipped along y, which mirrors x',
    { scale: at(2, 1, 1), flip: { x: false, y: true, z: false } },
    [-2, 0, 0],
  ],
  ['moved by its position alone', { translation: at(5, 5, 5), position: at(1, 2, 3) }, [2, 2, 3]],
])('an instance is %s', (_how, placement, place) => {
  const inst = build({ templates: [chair], templateInstances: [instance({ objType: 6, objId: 1, ...placement })] })
  expect(placeOf(inst, '6_1', at(1, 0, 0))).toEqual(place)
})

test('instances share their shape, and a later one takes the place of the earlier', () => {
  const chairs = [
    instance({ objType: 6, objId: 1 }),
    instance({ objType: 6, objId: 2 }),
    instance({ objType: 6, objId: 1 }),
  ]
  const inst = build({ templates: [chair], templateInstances: chairs }, [{ objType: 6 }])
  const [second, third] = inst.group.children[0]!.children as [Mesh, Mesh]
  expect(inst.group.children[0]!.children).toHaveLength(2)
  expect((second.children[0] as Mesh).geometry).toBe((third.children[0] as Mesh).geometry)
  expect((inst.objTable['6_1'] as GroupEntry).m).toBe(third)
  expect(inst.hoverableMeshesIdxs).toEqual([2, 3])
})

test('the text of an instance reads upright, is anchored as asked, and ends where it should', () => {
  const text = {
    outputValue: 'A 12',
    scale: at(1, 1, 1),
    rotation: at(0, 0, 0),
    color: { r: 1, g: 0, b: 0 },
    valign: 'BOTTOM' as const,
  }
  const texts = [{ ...text, position: at(5, 0, 1), halign: 'RIGHT' as const }]
  const extentOf = (turn: number) => {
    const inst = build({
      templates: [chair],
      templateInstances: [instance({ objType: 6, objId: 1, texts, rotation: at(0, 0, turn) })],
    })
    const mesh = (inst.objTable['6_1'] as GroupEntry).m.children[1] as Mesh
    return { mesh, box: new Box3().setFromObject(mesh.clone()) }
  }
  expect(extentOf(0).box.max.x).toBeCloseTo(5, 0)
  expect(extentOf(0).box.min.z).toBe(1)
  const first = (turn: number) => extentOf(turn).mesh.geometry.getAttribute('position').getX(0)
  expect(first(Math.PI)).toBeGreaterThan(first(0))
})

test('lights shine as brightly as the model says, from the object that they hang on', () => {
  const light = { color: { r: 1, g: 1, b: 1 }, intensity: 0.5, position: at(0, 0, 9), target: at(0, 0, 0) }
  const types = ['AMBIENT', 'DIRECTIONAL', 'SPOT'] as const
  const { group } = build({ position: at(7, 0, 0), lights: types.map(type => ({ type, ...light })) })
  const [ambient, directional, target, ...others] = group.children[0]!.children as DirectionalLight[]
  expect([ambient!.intensity, directional!.intensity]).toEqual([Math.PI / 2, Math.PI / 2])
  expect(directional!.target).toBe(target)
  expect(others).toEqual([])
})

test('a fault in one place leaves the rest of the model', () => {
  const error = noErrors()
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const fbx = { ...chair, templateType: 'FBX_MODEL' as const }
  const inst = build({
    materials: [material('glow', { type: 'LIGHT' as 'MESH' }), material('constructor')],
    templates: [
      { ...fbx, objId: 1, modelData: 'no FBX' },
      { ...fbx, objId: 2 },
    ],
    geometries: [faces([]), { ...faces([]), type: 'POINTS' as 'FACE_GEOMETRY' }, faces([17], { materialName: 'glow' })],
    templateInstances: [1, 2, 3].map(templateObjId => instance({ templateObjId, objType: 6, objId: templateObjId })),
    objType: 2,
    objId: 7,
  })
  const { children } = (inst.objTable['2_7'] as GroupEntry).m
  expect(children.filter(child => child instanceof Mesh || child instanceof LineSegments)).toHaveLength(2)
  expect(gModel.getObjIdsOfObjType(inst, 6)).toEqual([1, 2, 3])
  expect(((children[1] as Mesh).material as MeshPhongMaterial).vertexColors).toBe(true)
  expect(error).toHaveBeenCalledTimes(3)
  expect(warn).toHaveBeenCalledWith('ModelData of FBX-model is missing!')
})

test('extras hang on objects by name, and a new one takes the place of the old', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const error = noErrors()
  const inst = build({
    objType: 2,
    objId: 7,
    templates: [chair],
    templateInstances: [instance({ objType: 6, objId: 1 })],
  })
  const floor = (inst.objTable['2_7'] as GroupEntry).m
  const [first, second] = [new Mesh(), new Mesh()]
  gModel.addExtra(inst, floor, 'rings', first, true)
  gModel.addExtra(inst, floor, 'rings', second)
  gModel.addExtra(inst, floor, 'texts', first)
  expect([first.parent, second.parent]).toEqual([floor, floor])
  expect(inst.hoverableExtras).toEqual({})
  expect(second).toMatchObject({ isExtra: true, parentObjType: 2, parentObjId: 7, extraName: 'rings' })
  expect(Object.keys(gModel.getExtras(inst, floor, /^r/)!)).toEqual(['rings'])
  expect(gModel.getExtras(inst, floor, () => 1)).toEqual({})
  expect(gModel.getExtras(inst, floor, null as never)).toEqual({})
  expect(error).toHaveBeenCalledOnce()
  expect(gModel.hasExtra(inst, floor, 'rings')).toBe(second)
  gModel.removeExtra(inst, floor, 'rings')
  expect([gModel.hasExtra(inst, floor, 'rings'), second.parent]).toEqual([undefined, null])
  expect(warn).not.toHaveBeenCalled()
  gModel.addExtra(inst, (inst.objTable['6_1'] as GroupEntry).m, 'rings', new Mesh())
  expect(warn).toHaveBeenCalledOnce()
})
