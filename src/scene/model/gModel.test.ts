import {
  Box3,
  type DirectionalLight,
  LineSegments,
  Mesh,
  type MeshPhongMaterial,
  Vector3,
  type Vector3Like,
} from 'three'
import { afterEach, expect, test, vi } from 'vitest'
import { createGraphObject, createTemplateInstance, vector } from '../../../test/graphModels.ts'
import { boldFont } from './fonts.ts'
import { gModel } from './gModel.ts'
import type { GModelInst, GroupEntry, Hoverable, MeshEntry } from './gModelInst.ts'
import type { GFaceGeometry, GMaterial, GModel, GObject, GTemplate, GTemplateInstance } from './graphModel.ts'

afterEach(() => vi.restoreAllMocks())

const mockConsole = (level: 'error' | 'warn') => vi.spyOn(console, level).mockImplementation(() => {})

const createModel = (fields: Partial<GModel> = {}): GModel => ({
  ...createGraphObject(),
  textures: [],
  materials: [],
  templates: [],
  ...fields,
})

/** Creates one triangle for each id. The triangles belong to workspaces with these ids, or to nothing. */
function createTriangles(ids: (number | undefined)[], fields: Partial<GFaceGeometry> = {}): GFaceGeometry {
  const color = { r: 0, g: 0.5, b: 1 }
  const positions = [vector(0, 0, 0), vector(1, 0, 0), vector(0, 1, 0)]
  return {
    type: 'FACE_GEOMETRY',
    materialName: 'floor',
    vertices: ids.flatMap(id => positions.map(p => ({ p, n: vector(0, 0, 1), c: color, t: 3, i: id ?? 0 }))),
    faces: ids.map((objId, face) => ({
      a: face * 3,
      b: face * 3 + 1,
      c: face * 3 + 2,
      ...(objId && { objType: 3, objId }),
    })),
    ...fields,
  }
}

function createMaterial(name: string, fields: Partial<GMaterial> = {}): GMaterial {
  const defaults = { vertexColors: false, color: null, transparent: false, opacity: null, side: null, texture: null }
  return { name, type: 'MESH', ...defaults, ...fields }
}

const chairTemplate: GTemplate = {
  objType: 4,
  objId: 9,
  templateType: 'GEOMETRY',
  geometries: [createTriangles([undefined])],
  texts: [],
}

function buildModel(fields: Partial<GModel>, hoverables: Hoverable[] = []): GModelInst {
  const models = gModel.createNew()
  gModel.setModel(models, createModel(fields), hoverables, boldFont)
  return models
}

const getGroup = (models: GModelInst, key: string) => (models.objTable[key] as GroupEntry).m

/** Converts a point in a group to world coordinates. Returns matchers that allow rounding errors. */
function toWorld(models: GModelInst, key: string, point: Vector3Like): number[] {
  const group = getGroup(models, key)
  group.updateWorldMatrix(true, true)
  const worldPoint = group.localToWorld(new Vector3().copy(point)).toArray()
  return worldPoint.map(coordinate => expect.closeTo(coordinate, 5)) as unknown as number[]
}

test('adds an entry for each entity, numbered in the order of the model', () => {
  const geometries = [createTriangles([17, 17, 18])]
  const models = buildModel({ objType: 1, objId: 5, geometries }, [{ objType: 3 }])
  expect(models.idxTable).toEqual({ 0: '1_5', 1: '-1', 2: '3_17', 3: '3_18' })
  expect(models.objTable['3_17']).toMatchObject({ mT: gModel.modelType.FACES, iG: 0, iM: 1, iF: 2 })
  expect(models.objTable['3_17']!.m).toMatchObject([{ iA: 0, iC: 2, bCA: [0, 0.5, 1], fCA: null }, { iA: 3 }])
  expect(gModel.getObjIdsOfObjType(models, 3)).toEqual([17, 18])
  expect(models.hoverableMeshesIdxs).toEqual([1])
})

test.each<[string, Partial<GObject>, Hoverable[], number[]]>([
  [
    "raises pointer events for the geometries of an object if the object's type is hoverable",
    { objType: 2, objId: 5, geometries: [createTriangles([])] },
    [{ objType: 2 }],
    [1],
  ],
  [
    'raises pointer events for a geometry whose type and id are hoverable',
    { geometries: [createTriangles([], { objType: 3, objId: 8 })] },
    [{ objType: 3, objId: 8 }],
    [1],
  ],
  [
    'raises no pointer events for a geometry if another id is hoverable',
    { geometries: [createTriangles([], { objType: 3, objId: 8 })] },
    [{ objType: 3, objId: 9 }],
    [],
  ],
  [
    'raises no pointer events for the template instances in a hoverable object',
    { objType: 2, objId: 5, templateInstances: [createTemplateInstance()] },
    [{ objType: 2 }],
    [],
  ],
])('%s', (_rule, fields, hoverables, hoverableIndices) => {
  const models = buildModel({ ...fields, templates: [chairTemplate] }, hoverables)
  expect(models.hoverableMeshesIdxs).toEqual(hoverableIndices)
})

test('adds a floor to its building, and uses the materials of the building', () => {
  const materials = [createMaterial('floor', { opacity: 0.5 })]
  const models = buildModel({ objType: 1, objId: 5, position: vector(10, 0, 0), materials })
  const floor = createModel({
    objType: 2,
    objId: 7,
    position: vector(0, 0, 3),
    geometries: [createTriangles([], { objType: 3, objId: 70_000, viewMode: 2 })],
    materials: [createMaterial('floor')],
  })
  gModel.appendModel(models, floor, null, 1, 5)
  expect(toWorld(models, '2_7', vector(1, 1, 1))).toEqual([11, 1, 4])
  const workspace = models.objTable['3_70000'] as MeshEntry
  expect(workspace.m.material).toMatchObject({ opacity: 0.5 })
  expect(workspace.m.layers.mask).toBe(1 << 2)
})

test("doesn't add a model to a geometry, but keeps its materials", () => {
  const error = mockConsole('error')
  const models = buildModel({ geometries: [createTriangles([], { objType: 3, objId: 8 })] })
  const floor = createModel({ objType: 2, objId: 7, materials: [createMaterial('wall')] })
  gModel.appendModel(models, floor, null, 3, 8)
  expect(error).toHaveBeenCalledWith('Can only append model to parent of GROUP model type.')
  expect(models.objTable['2_7']).toBeUndefined()
  expect(models.materials['wall']).toBeDefined()
})

test.each<[string, Partial<GTemplateInstance>, number[]]>([
  ['rotates', { rotation: vector(0, 0, Math.PI / 2), position: vector(10, 0, 0) }, [10, 1, 0]],
  ['rotates about two axes', { rotation: vector(Math.PI / 2, 0, Math.PI / 2), position: vector(10, 0, 0) }, [10, 0, 1]],
  [
    'scales and mirrors along x (for a flip along y)',
    { scale: vector(2, 1, 1), flip: { x: false, y: true, z: false } },
    [-2, 0, 0],
  ],
  ['moves, ignoring its translation,', { translation: vector(5, 5, 5), position: vector(1, 2, 3) }, [2, 2, 3]],
])('%s a template instance', (_transformation, fields, worldPoint) => {
  const chair = createTemplateInstance({ objType: 6, objId: 1, ...fields })
  const models = buildModel({ templates: [chairTemplate], templateInstances: [chair] })
  expect(toWorld(models, '6_1', vector(1, 0, 0))).toEqual(worldPoint)
})

test('shares the geometry between instances, and replaces an instance with the same id', () => {
  const templateInstances = [1, 2, 1].map(objId => createTemplateInstance({ objType: 6, objId }))
  const models = buildModel({ templates: [chairTemplate], templateInstances }, [{ objType: 6 }])
  const [secondChair, thirdChair] = models.group.children[0]!.children as [Mesh, Mesh]
  expect(models.group.children[0]!.children).toHaveLength(2)
  expect((secondChair.children[0] as Mesh).geometry).toBe((thirdChair.children[0] as Mesh).geometry)
  expect(getGroup(models, '6_1')).toBe(thirdChair)
  expect(models.hoverableMeshesIdxs).toEqual([2, 3])
})

test('aligns the text of an instance, and turns it if it would be upside down', () => {
  const text = {
    outputValue: 'A 12',
    scale: vector(1, 1, 1),
    rotation: vector(0, 0, 0),
    position: vector(5, 0, 1),
    color: { r: 1, g: 0, b: 0 },
    halign: 'RIGHT' as const,
    valign: 'BOTTOM' as const,
  }
  function createText(instanceAngle: number): Mesh {
    const desk = createTemplateInstance({ objType: 6, objId: 1, texts: [text], rotation: vector(0, 0, instanceAngle) })
    const models = buildModel({ templates: [chairTemplate], templateInstances: [desk] })
    return getGroup(models, '6_1').children[1] as Mesh
  }
  const box = new Box3().setFromObject(createText(0).clone())
  expect(box.max.x).toBeCloseTo(5, 0)
  expect(box.min.z).toBe(1)
  const getFirstX = (mesh: Mesh) => mesh.geometry.getAttribute('position').getX(0)
  expect(getFirstX(createText(Math.PI))).toBeGreaterThan(getFirstX(createText(0)))
})

test("adds ambient and directional lights with the model's intensity, relative to their object", () => {
  const light = { color: { r: 1, g: 1, b: 1 }, intensity: 0.5, position: vector(0, 0, 9), target: vector(0, 0, 0) }
  const types = ['AMBIENT', 'DIRECTIONAL', 'SPOT'] as const
  const { group } = buildModel({ position: vector(7, 0, 0), lights: types.map(type => ({ type, ...light })) })
  const [ambient, directional, target, ...others] = group.children[0]!.children as DirectionalLight[]
  expect([ambient!.intensity, directional!.intensity]).toEqual([Math.PI / 2, Math.PI / 2])
  expect(directional!.target).toBe(target)
  expect(others).toEqual([])
})

test('builds the rest of a model if some of its parts are invalid', () => {
  const error = mockConsole('error')
  const warn = mockConsole('warn')
  const fbxTemplate = { ...chairTemplate, templateType: 'FBX_MODEL' as const }
  const models = buildModel({
    objType: 2,
    objId: 7,
    materials: [createMaterial('glow', { type: 'LIGHT' as 'MESH' }), createMaterial('constructor')],
    templates: [
      { ...fbxTemplate, objId: 1, modelData: 'no FBX' },
      { ...fbxTemplate, objId: 2 },
    ],
    geometries: [
      createTriangles([]),
      { ...createTriangles([]), type: 'POINTS' as 'FACE_GEOMETRY' },
      createTriangles([17], { materialName: 'glow' }),
    ],
    templateInstances: [1, 2, 3].map(templateObjId =>
      createTemplateInstance({ templateObjId, objType: 6, objId: templateObjId }),
    ),
  })
  const { children } = getGroup(models, '2_7')
  expect(children.filter(child => child instanceof Mesh || child instanceof LineSegments)).toHaveLength(2)
  expect(gModel.getObjIdsOfObjType(models, 6)).toEqual([1, 2, 3])
  expect(((children[1] as Mesh).material as MeshPhongMaterial).vertexColors).toBe(true)
  expect(error).toHaveBeenCalledTimes(3)
  expect(warn).toHaveBeenCalledWith('ModelData of FBX-model is missing!')
})

test('adds, finds, replaces and removes extras by name, but not on template instances', () => {
  const warn = mockConsole('warn')
  const error = mockConsole('error')
  const templateInstances = [createTemplateInstance({ objType: 6, objId: 1 })]
  const models = buildModel({ objType: 2, objId: 7, templates: [chairTemplate], templateInstances })
  const floor = getGroup(models, '2_7')
  const [first, second] = [new Mesh(), new Mesh()]
  gModel.addExtra(models, floor, 'rings', first, true)
  gModel.addExtra(models, floor, 'rings', second)
  gModel.addExtra(models, floor, 'texts', first)
  expect([first.parent, second.parent]).toEqual([floor, floor])
  expect(models.hoverableExtras).toEqual({})
  expect(second).toMatchObject({ isExtra: true, parentObjType: 2, parentObjId: 7, extraName: 'rings' })
  expect(Object.keys(gModel.getExtras(models, floor)!)).toEqual(['rings', 'texts'])
  expect(Object.keys(gModel.getExtras(models, floor, /^r/)!)).toEqual(['rings'])
  expect(gModel.getExtras(models, floor, () => 1)).toEqual({})
  expect(gModel.getExtras(models, floor, null as never)).toEqual({})
  expect(error).toHaveBeenCalledOnce()
  expect(gModel.hasExtra(models, floor, 'rings')).toBe(second)
  gModel.removeExtra(models, floor, 'rings')
  expect([gModel.hasExtra(models, floor, 'rings'), second.parent]).toEqual([undefined, null])
  expect(warn).not.toHaveBeenCalled()
  gModel.addExtra(models, getGroup(models, '6_1'), 'rings', new Mesh())
  expect(warn).toHaveBeenCalledOnce()
})
