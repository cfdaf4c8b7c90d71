/** `library/scene.js`: buildings and graph models in three dimensions, and what helps to add to them. */
import '../../components/theme.css'
import { publish } from '../../core/library/publish.ts'
import { gBuildingScene, newGBuildingScene } from '../../scene/building/gBuildingScene.ts'
import { gBuildingSceneViewMode } from '../../scene/building/viewModes.ts'
import { cameraType } from '../../scene/core/cameras.ts'
import {
  checkAndConvertColorToSceneColor,
  isBrightSceneColor,
  sceneColorToHexColor,
} from '../../scene/core/fillColor.ts'
import { fillPattern } from '../../scene/core/fillPattern.ts'
import { gSceneMarginType } from '../../scene/generic/cameraTypes.ts'
import { gSceneTransformationMode } from '../../scene/generic/gizmo.ts'
import { gScene, newGScene } from '../../scene/generic/gScene.ts'
import * as labels from '../../scene/helpers/labels.ts'
import { cachedMaterialType, getCachedMaterial } from '../../scene/helpers/materialCache.ts'
import { axis3D, createStandardEdgesHelperForMesh, getObj3dCenter } from '../../scene/helpers/shapes.ts'
import { fetchFbxLoader } from '../../scene/model/fbx.ts'
import { fonts } from '../../scene/model/fonts.ts'
import { gModel } from '../../scene/model/gModel.ts'
import { gBuildingSceneModelObjType } from '../../scene/model/graphModel.ts'

publish({
  axis3D,
  cachedMaterialType,
  cameraType,
  checkAndConvertColorToSceneColor,
  createStandardEdgesHelperForMesh,
  fillPattern,
  fonts,
  gBuildingScene,
  gBuildingSceneModelObjType,
  gBuildingSceneViewMode,
  getCachedMaterial,
  getObj3dCenter,
  gModel,
  gScene,
  gSceneMarginType,
  gSceneTransformationMode,
  isBrightSceneColor,
  newGBuildingScene,
  newGScene,
  sceneColorToHexColor,
  ...labels,
})

// A script sets its models at once, whatever their templates need to be read.
await fetchFbxLoader({ templates: [{ templateType: 'FBX_MODEL' } as never] })
