/** What differs between the frameworks' building scenes. */
import { formAt } from '../../core/versions.ts'
import { graphFramework } from '../graphFramework.ts'
import { gBuildingSceneModelObjType } from '../model/graphModel.ts'

export interface BuildingForm {
  /** Colours are turned into the scene's own when they come, and given back as those, or as texts. */
  convertsColors: boolean
  /** A ring that lies around a component stays when the component is marked again, and all are red. */
  keepsRings: boolean
  /** Callers may put off drawing the rings that they change. */
  skipsUpdates: boolean
  /** How far a ring lies outside its component, and how wide it is, in metres. */
  ring: { gap: number; width: number }
  /** All floors are asked for at once, and join as they arrive. */
  loadsFloorsAtOnce: boolean
  /** With the option `offlineSupport`, models come from the device where there is no network. */
  worksOffline: boolean
  /** Each click is written to the console. */
  logsClicks: boolean
  /** `onReady` is called on the scene's element. */
  readyOnElement: boolean
  /** Types that came later. */
  lastObjType: number
  /** Methods that came later. */
  lacks: readonly string[]
}

const openingMethods = ['Door', 'Window'].flatMap(kind => [
  `enableTriggersFor${kind}s`,
  `disableTriggersFor${kind}s`,
  `getVisible${kind}Ids`,
  ...['Top', 'Fill'].flatMap(level => [
    `set${kind}${level}Color`,
    `reset${kind}${level}Color`,
    `resetVisible${kind}s${level}Color`,
  ]),
])
const since25 = [...openingMethods, 'getComponentPosition']
const since21 = ['isComponentHidden', 'hasComponentPointer', 'hideComponentPointer', 'showComponentPointer']

const { ROOM, COMPONENT_POINTER, COMPONENT_SPACE_GRAPHICS_INSTANCE } = gBuildingSceneModelObjType

export const buildingForm = formAt<BuildingForm>(
  {
    '1.34': {
      convertsColors: true,
      keepsRings: true,
      skipsUpdates: false,
      ring: { gap: 0.4, width: 0.3 },
      loadsFloorsAtOnce: true,
      worksOffline: false,
      logsClicks: true,
      readyOnElement: false,
      lastObjType: ROOM,
      lacks: [...since25, ...since21],
    },
    '1.35': { worksOffline: true, readyOnElement: true },
    '2.1': {
      keepsRings: false,
      skipsUpdates: true,
      ring: { gap: 0.1, width: 0.25 },
      logsClicks: false,
      readyOnElement: false,
      lastObjType: COMPONENT_POINTER,
      lacks: since25,
    },
    '2.5': {
      convertsColors: false,
      ring: { gap: 0.1, width: 0.15 },
      loadsFloorsAtOnce: false,
      worksOffline: false,
      lastObjType: COMPONENT_SPACE_GRAPHICS_INSTANCE,
      lacks: [],
    },
  },
  graphFramework,
)
