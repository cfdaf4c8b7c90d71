/**
 * Lets the user move, turn or scale things with the mouse. It works on copies: what changed is told when a drag ends,
 * and the caller does with it what it likes.
 */
import { type Camera, Euler, Group, MathUtils, Matrix4, type Object3D, Quaternion, Vector3 } from 'three'
import { TransformControls } from 'three/examples/jsm/controls/TransformControls.js'
import { raise } from '../../core/events.ts'
import { isDrawable } from '../core/batch.ts'
import { gModel } from '../model/gModel.ts'
import { gModelType } from '../model/gModelInst.ts'
import { findEntry, type GSceneContext, redrawAll, requestRender } from './context.ts'
import { enableCameraControl } from './sceneCamera.ts'

export const gSceneTransformationMode = {
  NONE: 'none',
  TRANSLATE: 'translate',
  ROTATE: 'rotate',
  SCALE: 'scale',
} as const

export type TransformationMode = (typeof gSceneTransformationMode)[keyof typeof gSceneTransformationMode]

export interface ObjName {
  objType: number
  objId: number
}

export interface GizmoSettings {
  transformationControlsMode: TransformationMode
  transformationControlsAxisX: boolean
  transformationControlsAxisY: boolean
  transformationControlsAxisZ: boolean
  transformationControlsTranslationSnap: number | null
  /** In degrees. */
  transformationControlsRotationSnap: number | null
  transformationControlsScaleSnap: number | null
}

export interface GizmoTarget {
  context: ObjName
  objs: readonly ObjName[]
}

export interface Gizmo {
  lookThrough(camera: Camera): void
  /** Takes over the settings. */
  set(settings: GizmoSettings): void
  remove(): void
}

declare module './context.ts' {
  interface GSceneContext {
    readonly gizmoSettings: GizmoSettings
    gizmo?: Gizmo | undefined
    gizmoTarget?: GizmoTarget | undefined
  }
}

/** How a thing has changed since the drag began. Places and sizes are differences. */
interface Transformation {
  position: Vector3
  quaternion: Quaternion
  euler: Euler
  degrees: { x: number; y: number; z: number }
  scale: Vector3
}

declare module '../../core/events.ts' {
  interface Events {
    transformationStart: { objs: readonly ObjName[] }
    transformationPerformed: { transformations: (ObjName & { transformation: Transformation })[] }
  }
}

export function enableTransformControls(
  context: GSceneContext,
  contextObjType: number,
  contextObjId: number,
  transformObjs: ObjName | readonly ObjName[],
): void {
  disableTransformControls(context)
  const objs = Array.isArray(transformObjs) ? transformObjs : [transformObjs as ObjName]
  context.gizmoTarget = { context: { objType: contextObjType, objId: contextObjId }, objs }
  showTransformControls(context)
}

/** Takes the gizmo away, and unless told otherwise forgets what it was on. */
export function disableTransformControls(context: GSceneContext, keepHidden?: boolean): void {
  context.gizmo?.remove()
  context.gizmo = undefined
  if (keepHidden !== true) context.gizmoTarget = undefined
}

export function showTransformControls(context: GSceneContext): void {
  const { gizmoTarget, gizmoSettings } = context
  disableTransformControls(context, true)
  if (gizmoTarget && gizmoSettings.transformationControlsMode !== gSceneTransformationMode.NONE) {
    context.gizmo = newGizmo(context, gizmoTarget)
  }
}

export function changeGizmoSettings(context: GSceneContext, changes: Partial<GizmoSettings>): void {
  const { gizmoSettings } = context
  Object.assign(gizmoSettings, changes)
  if (gizmoSettings.transformationControlsMode === gSceneTransformationMode.NONE) {
    disableTransformControls(context, true)
  } else if (context.gizmo) {
    context.gizmo.set(gizmoSettings)
  } else if ('transformationControlsMode' in changes) {
    showTransformControls(context)
  }
}

const groupName = '__TRANSFORMGROUP__'

function newGizmo(context: GSceneContext, target: GizmoTarget): Gizmo | undefined {
  const { element, scene, camera, renderer, gizmoSettings } = context
  const holder = holderOf(context, target.context)
  if (!holder || !camera || !renderer) return undefined
  const copies = copiesOf(context, target.objs, holder)
  if (copies.length === 0) {
    console.warn('No valid objects to transform!')
    return undefined
  }

  // The gizmo stands in the middle of the copies, and they stay where they are.
  const group = new Group()
  const middle = middleOf(copies.map(({ copy }) => copy.position))
  group.position.copy(middle)
  for (const { copy } of copies) {
    copy.position.sub(middle)
    group.add(copy)
  }
  gModel.addExtra(context.gModel, holder, groupName, group)

  const controls = new TransformControls(camera, renderer.domElement)
  const helper = controls.getHelper()
  controls.attach(group)
  scene.add(helper)
  redrawAll(context)

  let starts: Transform[] = []
  let hasChanged = false
  controls.addEventListener('change', () => redrawAll(context))
  controls.addEventListener('dragging-changed', ({ value: isDragging }) => {
    enableCameraControl(context, !isDragging)
    if (isDragging) {
      hasChanged = false
      starts = copies.map(({ copy }) => transformOf(copy))
    } else if (hasChanged) {
      const transformations = copies.map(({ name, copy }, index) => ({
        ...name,
        transformation: difference(starts[index]!, transformOf(copy)),
      }))
      raise(element, 'transformationPerformed', { transformations })
    }
  })
  controls.addEventListener('objectChange', () => {
    if (hasChanged) return
    hasChanged = true
    raise(element, 'transformationStart', { objs: copies.map(({ name }) => name) })
  })

  const gizmo: Gizmo = {
    lookThrough(next) {
      controls.camera = next
    },
    set(settings) {
      const degrees = settings.transformationControlsRotationSnap
      controls.setMode(settings.transformationControlsMode as Exclude<TransformationMode, 'none'>)
      controls.showX = settings.transformationControlsAxisX
      controls.showY = settings.transformationControlsAxisY
      controls.showZ = settings.transformationControlsAxisZ
      controls.setTranslationSnap(settings.transformationControlsTranslationSnap)
      controls.setRotationSnap(degrees === null ? null : MathUtils.degToRad(degrees))
      controls.setScaleSnap(settings.transformationControlsScaleSnap)
      requestRender(context)
    },
    remove() {
      controls.detach()
      helper.removeFromParent()
      controls.dispose()
      gModel.removeExtra(context.gModel, holder, groupName)
      redrawAll(context)
    },
  }
  gizmo.set(gizmoSettings)
  return gizmo
}

/** The object that the thing belongs to: only those can carry extras. */
function holderOf(context: GSceneContext, { objType, objId }: ObjName): Object3D | null {
  const entry = findEntry(context, objType, objId)
  if (entry?.mT === gModelType.GROUP || entry?.mT === gModelType.MESH) {
    const { objTable, idxTable } = context.gModel
    const owner = objTable[idxTable[entry.iG]!]
    return owner?.mT === gModelType.GROUP ? owner.m : null
  }
  console.warn('The transform object does not support transform controls, it is not of GROUP or MESH model type.')
  return null
}

function copiesOf(context: GSceneContext, objs: readonly ObjName[], holder: Object3D) {
  context.drawList.updateMatrices()
  const intoHolder = holder.matrixWorld.clone().invert()
  return objs.flatMap(name => {
    const entry = findEntry(context, name.objType, name.objId)
    if (entry?.mT !== gModelType.GROUP && entry?.mT !== gModelType.MESH) {
      console.warn('The object does not support to be cloned, it is not of GROUP or MESH model type.')
      return []
    }
    const copy = copyOf(entry.m)
    const place = new Matrix4().multiplyMatrices(intoHolder, entry.m.matrixWorld)
    place.decompose(copy.position, copy.quaternion, copy.scale)
    return [{ name: { objType: name.objType, objId: name.objId }, copy }]
  })
}

/** Only what is seen: copied lights would make the scene brighter, and copied records would mean things twice. */
function copyOf(object: Object3D): Object3D {
  const copy = isDrawable(object)
    ? new (object.constructor as new (...shape: unknown[]) => Object3D)(object.geometry, object.material)
    : new Group()
  copy.position.copy(object.position)
  copy.quaternion.copy(object.quaternion)
  copy.scale.copy(object.scale)
  copy.layers.mask = object.layers.mask
  copy.visible = object.visible
  for (const child of object.children) if (!('isLight' in child)) copy.add(copyOf(child))
  return copy
}

function middleOf(points: readonly Vector3[]): Vector3 {
  const least = points.reduce((low, point) => low.min(point), points[0]!.clone())
  const most = points.reduce((high, point) => high.max(point), points[0]!.clone())
  return least.add(most).divideScalar(2)
}

interface Transform {
  position: Vector3
  quaternion: Quaternion
  scale: Vector3
}

function transformOf(object: Object3D): Transform {
  return {
    position: object.getWorldPosition(new Vector3()),
    quaternion: object.getWorldQuaternion(new Quaternion()),
    scale: object.getWorldScale(new Vector3()),
  }
}

function difference(before: Transform, now: Transform): Transformation {
  const quaternion = now.quaternion.clone().multiply(before.quaternion.invert())
  const euler = new Euler().setFromQuaternion(quaternion, 'XYZ')
  const [x, y, z] = [euler.x, euler.y, euler.z].map(MathUtils.radToDeg) as [number, number, number]
  return {
    position: now.position.clone().sub(before.position),
    quaternion,
    euler,
    degrees: { x, y, z },
    scale: now.scale.clone().sub(before.scale),
  }
}
