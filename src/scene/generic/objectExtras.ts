/** Attaches three.js objects, such as labels, to the objects of a scene. */

import type { Object3D } from 'three'
import { gModel } from '../model/gModel.ts'
import { gModelType } from '../model/gModelInst.ts'
import { findEntry, type GSceneContext, redrawAll } from './context.ts'

/** Only groups can have extras. For other objects, this logs an error. */
function findGroup(context: GSceneContext, objType: number, objId: number): Object3D | undefined {
  const entry = findEntry(context, objType, objId)
  if (entry?.mT === gModelType.GROUP) return entry.m
  console.error('Extra objects are only supported by model objects of GROUP type.')
  return undefined
}

export function addObjExtra(
  context: GSceneContext,
  objType: number,
  objId: number,
  name: string,
  extra: Object3D,
  isHoverable?: boolean,
): void {
  const group = findGroup(context, objType, objId)
  if (group) gModel.addExtra(context.gModel, group, name, extra, isHoverable)
  redrawAll(context)
}

export function removeObjExtra(context: GSceneContext, objType: number, objId: number, name: string): void {
  const group = findGroup(context, objType, objId)
  if (group) gModel.removeExtra(context.gModel, group, name)
  redrawAll(context)
}

export function hasObjExtra(context: GSceneContext, objType: number, objId: number, name: string) {
  const group = findGroup(context, objType, objId)
  return group && gModel.hasExtra(context.gModel, group, name)
}

export function getObjExtra(context: GSceneContext, objType: number, objId: number, name: string) {
  const group = findGroup(context, objType, objId)
  return group && gModel.getExtra(context.gModel, group, name)
}

export function getObjExtras(
  context: GSceneContext,
  objType: number,
  objId: number,
  filter?: RegExp | ((name: string) => unknown),
) {
  const group = findGroup(context, objType, objId)
  return group && gModel.getExtras(context.gModel, group, filter)
}
