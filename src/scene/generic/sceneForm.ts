/** What differs between the frameworks' scenes of graph models. */
import { DoubleSide } from 'three'
import { formAt } from '../../core/versions.ts'
import { type CameraSettings, type CameraType, cameraType } from '../core/cameras.ts'
import type { RendererSettings } from '../core/renderer.ts'
import { diagonalStripes, type StripesSettings } from '../core/stripes.ts'
import type { TrackballSettings } from '../core/trackballControl.ts'
import type { WalkMode } from '../core/walkPhysics.ts'
import { graphFramework } from '../graphFramework.ts'

export interface SceneForm {
  renderer: RendererSettings
  cameras: Record<CameraType, CameraSettings>
  /** Turns the view freely. Null turns it over the ground, never below. */
  trackball: TrackballSettings | null
  /** The ground stays under the fingers in a plan, whatever the caller says. */
  planHoldsGround: boolean
  /** The free edge of a plan that is fitted, as a share of its size. */
  planMargin: number
  /** A square plan fills the view's height, also where the view is narrower. */
  squareByHeight: boolean
  stripes: StripesSettings
  walkMode: WalkMode
  /** Leaving a thing that was disabled while it was under the pointer is told too. */
  tellsOfDisabled: boolean
  /** A colour is a list of its red, green and blue, from 0 to 1. */
  colorsAreLists: boolean
  /** Of several colours, triangles and lines within a shape show the first. Otherwise they show none. */
  partsTakeFirstColor: boolean
  /** Callers choose the zoom speed. */
  takesZoomSpeed: boolean
  /** What a refused `setObjPosition` says that the object doesn't support. */
  refusedMove: string
  /** Methods that came later. */
  lacks: readonly string[]
}

const { CT3D, CT2D, FPS } = cameraType
const near = { angle: 75, far: 1000 }
const far = { angle: 65, far: 10_000 }

const since25 = [
  'getScene',
  'getObjPosition',
  'enableTransformControls',
  'disableTransformControls',
  'hideTransformControls',
  'showTransformControls',
  'setTransformationControlsMode',
  'getTransformationControlsMode',
  'transformationControlsAxisX',
  'transformationControlsAxisY',
  'transformationControlsAxisZ',
  'transformationControlsTranslationSnap',
  'transformationControlsRotationSnap',
  'transformationControlsScaleSnap',
]

const transparent: RendererSettings = { alpha: true, sortObjects: false, precision: 'highp', pixelRatio: 1 }

export const sceneForm = formAt<SceneForm>(
  {
    '1.34': {
      renderer: transparent,
      cameras: { [CT3D]: { ...near, up: 'y' }, [CT2D]: { ...near, up: 'z' }, [FPS]: { ...near, up: 'z' } },
      trackball: { rotateSpeed: 6, panSpeed: 2, zoomSpeed: 5 },
      planHoldsGround: true,
      planMargin: 0.1,
      squareByHeight: true,
      stripes: { textureSize: 256, repeat: () => 4, rotation: 0, side: DoubleSide },
      walkMode: 'constantSpeed',
      tellsOfDisabled: true,
      colorsAreLists: true,
      partsTakeFirstColor: true,
      takesZoomSpeed: false,
      refusedMove: 'hide/show',
      lacks: [...since25, 'isObjHidden'],
    },
    '2.0': { renderer: { ...transparent, pixelRatio: null } },
    '2.1': { colorsAreLists: false, lacks: since25 },
    '2.5': {
      renderer: { alpha: false, sortObjects: true, precision: 'highp', pixelRatio: null },
      cameras: { [CT3D]: { ...far, up: 'z' }, [CT2D]: { ...far, up: 'z' }, [FPS]: { ...near, up: 'z' } },
      trackball: null,
      planHoldsGround: false,
      planMargin: 0.05,
      squareByHeight: false,
      stripes: diagonalStripes,
      walkMode: 'inertia',
      tellsOfDisabled: false,
      partsTakeFirstColor: false,
      takesZoomSpeed: true,
      refusedMove: 'setPosition',
      lacks: [],
    },
    '2.6': { takesZoomSpeed: false },
  },
  graphFramework,
)
