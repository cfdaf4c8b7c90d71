/** Describes how scenes of graph models behave in the different framework versions. */

import { DoubleSide } from 'three'
import { behaviourAt } from '../../core/versions.ts'
import { type CameraSettings, type CameraType, cameraType } from '../core/cameras.ts'
import type { RendererSettings } from '../core/renderer.ts'
import { diagonalStripes, type StripesSettings } from '../core/stripes.ts'
import type { TrackballSettings } from '../core/trackballControl.ts'
import type { WalkMode } from '../core/walkPhysics.ts'
import { graphFramework } from '../graphFramework.ts'

export interface SceneBehaviour {
  renderer: RendererSettings
  cameras: Record<CameraType, CameraSettings>
  /** The settings for free rotation in 3D. With null, the view rotates as on a map, and never goes below the ground. */
  trackball: TrackballSettings | null
  /** Whether the ground always stays under the finger or the pointer in 2D, even without the option `holdsGround`. */
  keepsGroundUnderPointerIn2D: boolean
  /** The default margin around objects that are fitted into the 2D view, as a fraction of their size. */
  defaultMargin2D: number
  /**
   * Whether the 2D camera fits square objects to the height of the view, even if the view is too narrow to show their
   * left and right edges.
   */
  fitsSquaresByHeight: boolean
  /** How several colours are shown on one object. */
  stripes: StripesSettings
  walkMode: WalkMode
  /** Whether `objUnhover` is raised for an object that was disabled while the pointer was over it. */
  raisesUnhoverOfDisabled: boolean
  /** Whether scripts use colours in the form `[red, green, blue]`, from 0 to 1. */
  hasColorTriples: boolean
  /** Whether faces and line segments with several colours show the first one. Otherwise, they show none. */
  showsFirstColorOfParts: boolean
  hasZoomSpeedOption: boolean
  /**
   * The operation in the warning "The object does not support …" of `setObjPosition`. Before framework 2.5, the warning
   * names the wrong operation.
   */
  nameOfSetPositionInWarnings: string
  /** The methods that don't exist in this version. */
  missingMethods: readonly string[]
}

const { CT3D, CT2D, FPS } = cameraType
const wideLens = { angle: 75, far: 1000 }
const narrowLens = { angle: 65, far: 10_000 }

const methodsSince25 = [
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

const transparentRenderer: RendererSettings = { alpha: true, sortObjects: false, precision: 'highp', pixelRatio: 1 }

export const sceneBehaviour = behaviourAt<SceneBehaviour>(
  {
    '1.34': {
      renderer: transparentRenderer,
      cameras: {
        [CT3D]: { ...wideLens, up: 'y' },
        [CT2D]: { ...wideLens, up: 'z' },
        [FPS]: { ...wideLens, up: 'z' },
      },
      trackball: { rotateSpeed: 6, panSpeed: 2, zoomSpeed: 5 },
      keepsGroundUnderPointerIn2D: true,
      defaultMargin2D: 0.1,
      fitsSquaresByHeight: true,
      stripes: { textureSize: 256, repeat: () => 4, rotation: 0, side: DoubleSide },
      walkMode: 'constantSpeed',
      raisesUnhoverOfDisabled: true,
      hasColorTriples: true,
      showsFirstColorOfParts: true,
      hasZoomSpeedOption: false,
      nameOfSetPositionInWarnings: 'hide/show',
      missingMethods: [...methodsSince25, 'isObjHidden'],
    },
    '2.0': { renderer: { ...transparentRenderer, pixelRatio: null } },
    '2.1': { hasColorTriples: false, missingMethods: methodsSince25 },
    '2.5': {
      renderer: { alpha: false, sortObjects: true, precision: 'highp', pixelRatio: null },
      cameras: {
        [CT3D]: { ...narrowLens, up: 'z' },
        [CT2D]: { ...narrowLens, up: 'z' },
        [FPS]: { ...wideLens, up: 'z' },
      },
      trackball: null,
      keepsGroundUnderPointerIn2D: false,
      defaultMargin2D: 0.05,
      fitsSquaresByHeight: false,
      stripes: diagonalStripes,
      walkMode: 'inertia',
      raisesUnhoverOfDisabled: false,
      showsFirstColorOfParts: false,
      hasZoomSpeedOption: true,
      nameOfSetPositionInWarnings: 'setPosition',
      missingMethods: [],
    },
    '2.6': { hasZoomSpeedOption: false },
  },
  graphFramework,
)
