/** What the package's library scripts publish of scenes, in the form of the page's framework. */
import { publish } from '../core/library/publish.ts'
import { blockScene, newBlockScene } from './block/blockScene.ts'
import { floorLayoutType } from './block/floors.ts'
import { buildingForm } from './building/buildingForm.ts'
import { gBuildingScene, newGBuildingScene } from './building/gBuildingScene.ts'
import { gBuildingSceneViewMode } from './building/viewModes.ts'
import { cameraType } from './core/cameras.ts'
import { checkAndConvertColorToSceneColor, isBrightSceneColor } from './core/fillColor.ts'
import { fillPattern } from './core/fillPattern.ts'
import { gSceneTransformationMode } from './generic/gizmo.ts'
import { gScene, newGScene } from './generic/gScene.ts'
import { gSceneMarginType } from './generic/sceneCamera.ts'
import { hexColorToSceneColor, sceneColorToHexColor } from './generic/sceneColors.ts'
import {
  circleFunctionsForScripts,
  makeCircleNumber,
  makeComponentIconForScripts,
  makeComponentIconHitBox,
  makeComponentTextPlane,
  makeTextPlane,
} from './helpers/labels.ts'
import { cachedMaterialType, getCachedMaterial } from './helpers/materialCache.ts'
import { axis3D, createStandardEdgesHelperForMesh, getObj3dCenter } from './helpers/shapes.ts'
import { fonts } from './model/fonts.ts'
import { gModel } from './model/gModel.ts'
import { gBuildingSceneModelObjType } from './model/graphModel.ts'
// Scripts write any letter, and at once.
import './model/extendedGlyphs.ts'

const isKnown = ([, objType]: [string, number]) => objType <= buildingForm.lastObjType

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
  gBuildingSceneModelObjType: Object.fromEntries(Object.entries(gBuildingSceneModelObjType).filter(isKnown)),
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
