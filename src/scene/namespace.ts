/**
 * Publishes the functions and constants of scenes on `$`, so that organisations' scripts can use them. Some are missing
 * or different in older framework versions.
 */

import { publish } from '../core/library/publish.ts'
import { blockScene, newBlockScene } from './block/blockScene.ts'
import { floorLayoutType } from './block/floors.ts'
import { buildingBehaviour } from './building/buildingBehaviour.ts'
import { gBuildingScene, newGBuildingScene } from './building/gBuildingScene.ts'
import { gBuildingSceneViewMode } from './building/viewModes.ts'
import { cameraType } from './core/cameras.ts'
import { checkAndConvertColorToSceneColor, isBrightSceneColor } from './core/fillColor.ts'
import { fillPattern } from './core/fillPattern.ts'
import { gSceneTransformationMode } from './generic/gizmo.ts'
import { gScene, newGScene } from './generic/gScene.ts'
import { gSceneMarginType } from './generic/sceneCamera.ts'
import { hexColorToSceneColor, sceneColorToHexColor } from './generic/sceneColors.ts'
import { makeComponentIconForScripts, makeComponentIconHitBox } from './helpers/componentIconMeshes.ts'
import { circleFunctionsForScripts } from './helpers/labelCanvas.ts'
import { makeCircleNumber, makeComponentTextPlane, makeTextPlane } from './helpers/labels.ts'
import { cachedMaterialType, getCachedMaterial } from './helpers/materialCache.ts'
import { axis3D, createStandardEdgesHelperForMesh, getObj3dCenter } from './helpers/shapes.ts'
import { fonts } from './model/fonts.ts'
import { gModel } from './model/gModel.ts'
import { gBuildingSceneModelObjType } from './model/graphModel.ts'
// Scripts draw texts synchronously, so the glyphs of rare letters can't be loaded when they are needed.
import './model/extendedGlyphs.ts'

/** The object types without those that were added after the page's framework version. */
const objTypes = Object.entries(gBuildingSceneModelObjType).filter(
  ([, objType]) => objType <= buildingBehaviour.lastObjType,
)

publish({
  ...circleFunctionsForScripts,
  axis3D,
  blockScene,
  cachedMaterialType,
  cameraType,
  checkAndConvertColorToSceneColor,
  createStandardEdgesHelperForMesh,
  fillPattern,
  floorLayoutType,
  fonts,
  gBuildingScene,
  gBuildingSceneModelObjType: Object.fromEntries(objTypes),
  gBuildingSceneViewMode,
  getCachedMaterial,
  getObj3dCenter,
  gModel,
  gScene,
  gSceneMarginType,
  gSceneTransformationMode,
  hexColorToSceneColor,
  isBrightSceneColor,
  newBlockScene,
  makeCircleNumber,
  makeComponentIcon: makeComponentIconForScripts,
  makeComponentIconHitBox,
  makeComponentTextPlane,
  makeTextPlane,
  newGBuildingScene,
  newGScene,
  sceneColorToHexColor,
})
