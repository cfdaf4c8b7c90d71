/** How the building scene behaves in the different framework versions. */

import { behaviourAt } from '../../core/versions.ts'
import { graphFramework } from '../graphFramework.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'

export interface BuildingBehaviour {
  /**
   * Whether colours such as "#ff0000" are converted to numbers for red, green and blue when they are set. If so,
   * scripts can get the colours in both forms.
   */
  convertsColors: boolean
  /** Whether scripts can choose the colour of a component marker. Otherwise, all markers are red. */
  hasMarkerColors: boolean
  /** Whether marking a component again replaces its marker. Otherwise, the first marker stays. */
  replacesMarkers: boolean
  /** Whether scripts can pass `skipUpdate`, so that several changed markers are drawn only once. */
  canSkipMarkerUpdates: boolean
  /** The gap between a component and its ring-shaped marker, and the width of the ring, in metres. */
  markerRing: { gap: number; width: number }
  /** Whether all floors are requested at the same time, and not one after the other. */
  loadsFloorsInParallel: boolean
  /** Whether the option `offlineSupport` exists. */
  hasOfflineSupport: boolean
  /** Whether each click is written to the console. */
  logsClicks: boolean
  /** Whether `this` is the scene's element in the callback `onReady`. */
  bindsOnReadyToElement: boolean
  /** The highest object type in this version. Scripts don't find higher types in `gBuildingSceneModelObjType`. */
  lastObjType: number
  /** The methods that don't exist in this version. */
  missingMethods: readonly string[]
}

const methodsSince21 = ['isComponentHidden', 'hasComponentPointer', 'hideComponentPointer', 'showComponentPointer']

const methodsSince25 = [
  'getComponentPosition',
  'enableTriggersForDoors',
  'disableTriggersForDoors',
  'getVisibleDoorIds',
  'setDoorTopColor',
  'resetDoorTopColor',
  'resetVisibleDoorsTopColor',
  'setDoorFillColor',
  'resetDoorFillColor',
  'resetVisibleDoorsFillColor',
  'enableTriggersForWindows',
  'disableTriggersForWindows',
  'getVisibleWindowIds',
  'setWindowTopColor',
  'resetWindowTopColor',
  'resetVisibleWindowsTopColor',
  'setWindowFillColor',
  'resetWindowFillColor',
  'resetVisibleWindowsFillColor',
]

const { ROOM, COMPONENT_POINTER, COMPONENT_SPACE_GRAPHICS_INSTANCE } = gBuildingSceneModelObjType

export const buildingBehaviour = behaviourAt<BuildingBehaviour>(
  {
    '1.34': {
      convertsColors: true,
      hasMarkerColors: false,
      replacesMarkers: false,
      canSkipMarkerUpdates: false,
      markerRing: { gap: 0.4, width: 0.3 },
      loadsFloorsInParallel: true,
      hasOfflineSupport: false,
      logsClicks: true,
      bindsOnReadyToElement: false,
      lastObjType: ROOM,
      missingMethods: [...methodsSince25, ...methodsSince21],
    },
    '1.35': { hasOfflineSupport: true, bindsOnReadyToElement: true },
    '2.1': {
      hasMarkerColors: true,
      replacesMarkers: true,
      canSkipMarkerUpdates: true,
      markerRing: { gap: 0.1, width: 0.25 },
      logsClicks: false,
      bindsOnReadyToElement: false,
      lastObjType: COMPONENT_POINTER,
      missingMethods: methodsSince25,
    },
    '2.5': {
      convertsColors: false,
      markerRing: { gap: 0.1, width: 0.15 },
      loadsFloorsInParallel: false,
      hasOfflineSupport: false,
      lastObjType: COMPONENT_SPACE_GRAPHICS_INSTANCE,
      missingMethods: [],
    },
  },
  graphFramework,
)
