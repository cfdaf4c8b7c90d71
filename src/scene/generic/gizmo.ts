/**
 * Shows a gizmo with which the user can move, rotate or scale objects with the mouse. It only changes copies of the
 * objects. At the end of each drag, an event reports the changes, which scripts can then apply to the objects
 * themselves.
 */

import { Box3, type Camera, Group, MathUtils, type Object3D } from 'three'
import { TransformControls } from 'three/examples/jsm/controls/TransformControls.js'
import { raise } from '../../core/events.ts'
import { toList } from '../../core/toList.ts'
import { addExtra, removeExtra } from '../model/extras.ts'
import { findOwnerGroup, isGroupOrMesh } from '../model/objectIndex.ts'
import { findEntry, type GSceneContext, redrawAll, requestRender } from './context.ts'
import {
  copyObjects,
  measureTransformation,
  type ObjectCopy,
  type ObjectReference,
  type Transformation,
  type WorldTransform,
  worldTransformOf,
} from './objectCopies.ts'
import { enableCameraControl } from './sceneCamera.ts'

export const gSceneTransformationMode = {
  NONE: 'none',
  TRANSLATE: 'translate',
  ROTATE: 'rotate',
  SCALE: 'scale',
} as const

export type TransformationMode = (typeof gSceneTransformationMode)[keyof typeof gSceneTransformationMode]

export interface GizmoSettings {
  transformationControlsMode: TransformationMode
  transformationControlsAxisX: boolean
  transformationControlsAxisY: boolean
  transformationControlsAxisZ: boolean
  transformationControlsTranslationSnap: number | null
  /** The step in which objects are rotated, in degrees. */
  transformationControlsRotationSnap: number | null
  transformationControlsScaleSnap: number | null
}

/** The objects to transform. The gizmo moves copies of them, which are added to the group of `parent`. */
interface GizmoTarget {
  parent: ObjectReference
  objects: readonly ObjectReference[]
}

interface Gizmo {
  setCamera(camera: Camera): void
  applySettings(settings: GizmoSettings): void
  remove(): void
}

declare module './context.ts' {
  interface GSceneContext {
    readonly gizmoSettings: GizmoSettings
    /** Undefined while the gizmo is hidden. */
    gizmo?: Gizmo | undefined
    gizmoTarget?: GizmoTarget | undefined
  }
}

declare module '../../core/events.ts' {
  interface Events {
    transformationStart: { objs: readonly ObjectReference[] }
    transformationPerformed: { transformations: (ObjectReference & { transformation: Transformation })[] }
  }
}

export function enableTransformControls(
  context: GSceneContext,
  parentObjType: number,
  parentObjId: number,
  objectOrList: ObjectReference | readonly ObjectReference[],
): void {
  disableTransformControls(context)
  const objects = [...toList(objectOrList)]
  context.gizmoTarget = { parent: { objType: parentObjType, objId: parentObjId }, objects }
  showTransformControls(context)
}

/** Removes the gizmo. With `keepsTarget`, `showTransformControls` can show it again for the same objects. */
export function disableTransformControls(context: GSceneContext, keepsTarget?: boolean): void {
  context.gizmo?.remove()
  context.gizmo = undefined
  if (keepsTarget !== true) context.gizmoTarget = undefined
}

export function showTransformControls(context: GSceneContext): void {
  disableTransformControls(context, true)
  const { gizmoTarget, gizmoSettings } = context
  const isActive = gizmoSettings.transformationControlsMode !== gSceneTransformationMode.NONE
  if (gizmoTarget && isActive) context.gizmo = createGizmo(context, gizmoTarget)
}

export function changeGizmoSettings(context: GSceneContext, changes: Partial<GizmoSettings>): void {
  const { gizmoSettings } = context
  Object.assign(gizmoSettings, changes)
  if (gizmoSettings.transformationControlsMode === gSceneTransformationMode.NONE) {
    disableTransformControls(context, true)
  } else if (context.gizmo) {
    context.gizmo.applySettings(gizmoSettings)
  } else if ('transformationControlsMode' in changes) {
    showTransformControls(context)
  }
}

/** The name under which the gizmo's copies of the objects are attached to the scene (see `addExtra`). */
const extraName = '__TRANSFORMGROUP__'

/** Returns undefined if the target can't be transformed. */
function createGizmo(context: GSceneContext, target: GizmoTarget): Gizmo | undefined {
  const { scene, camera, renderer, gizmoSettings } = context
  const parentGroup = findGroupForGizmo(context, target.parent)
  if (!parentGroup || !camera || !renderer) return undefined
  const copies = copyObjects(context, target.objects, parentGroup)
  if (copies.length === 0) {
    console.warn('No valid objects to transform!')
    return undefined
  }
  const copyGroup = groupAroundCentre(copies.map(({ copy }) => copy))
  addExtra(context.gModel, parentGroup, extraName, copyGroup)

  const controls = new TransformControls(camera, renderer.domElement)
  const helper = controls.getHelper()
  controls.attach(copyGroup)
  scene.add(helper)
  redrawAll(context)
  controls.addEventListener('change', () => redrawAll(context))
  raiseTransformationEvents(context, controls, copies)

  const gizmo: Gizmo = {
    setCamera(newCamera) {
      controls.camera = newCamera
    },
    applySettings(settings) {
      applyGizmoSettings(controls, settings)
      requestRender(context)
    },
    remove() {
      controls.detach()
      helper.removeFromParent()
      controls.dispose()
      removeExtra(context.gModel, parentGroup, extraName)
      redrawAll(context)
    },
  }
  gizmo.applySettings(gizmoSettings)
  return gizmo
}

/**
 * Returns the group to which the gizmo's copies are attached with `addExtra`. If the object is a mesh or a template
 * instance, this is the group that contains it, because nothing can be attached to the object itself.
 */
function findGroupForGizmo(context: GSceneContext, { objType, objId }: ObjectReference): Object3D | null {
  const entry = findEntry(context, objType, objId)
  if (!isGroupOrMesh(entry)) {
    console.warn('The transform object does not support transform controls, it is not of GROUP or MESH model type.')
    return null
  }
  return findOwnerGroup(context.gModel, entry)
}

/**
 * Puts the objects into a new group without moving them in the scene. The origin of the group is at the centre of the
 * objects, because the gizmo appears at the origin.
 */
function groupAroundCentre(objects: readonly Object3D[]): Group {
  const bounds = new Box3().setFromPoints(objects.map(({ position }) => position))
  const group = new Group()
  bounds.getCenter(group.position)
  for (const object of objects) {
    object.position.sub(group.position)
    group.add(object)
  }
  return group
}

function raiseTransformationEvents(
  context: GSceneContext,
  controls: TransformControls,
  copies: readonly ObjectCopy[],
): void {
  const { element } = context
  let hasChanged = false
  let startTransforms: WorldTransform[] = []

  function onDragStart(): void {
    hasChanged = false
    startTransforms = copies.map(({ copy }) => worldTransformOf(copy))
  }

  function onDragEnd(): void {
    if (!hasChanged) return
    const transformations = copies.map(({ reference, copy }, index) => ({
      ...reference,
      transformation: measureTransformation(startTransforms[index]!, worldTransformOf(copy)),
    }))
    raise(element, 'transformationPerformed', { transformations })
  }

  controls.addEventListener('dragging-changed', ({ value: isDragging }) => {
    enableCameraControl(context, !isDragging)
    if (isDragging) onDragStart()
    else onDragEnd()
  })
  controls.addEventListener('objectChange', () => {
    if (hasChanged) return
    hasChanged = true
    raise(element, 'transformationStart', { objs: copies.map(({ reference }) => reference) })
  })
}

function applyGizmoSettings(controls: TransformControls, settings: GizmoSettings): void {
  const rotationSnap = settings.transformationControlsRotationSnap
  controls.setMode(settings.transformationControlsMode as Exclude<TransformationMode, 'none'>)
  controls.showX = settings.transformationControlsAxisX
  controls.showY = settings.transformationControlsAxisY
  controls.showZ = settings.transformationControlsAxisZ
  controls.setTranslationSnap(settings.transformationControlsTranslationSnap)
  controls.setRotationSnap(rotationSnap === null ? null : MathUtils.degToRad(rotationSnap))
  controls.setScaleSnap(settings.transformationControlsScaleSnap)
}
