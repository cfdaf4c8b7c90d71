/** Moves the camera calmly from where it is to what is to be seen. */
import type { OrthographicCamera, PerspectiveCamera } from 'three'
import { wantsStillness } from '../../core/browser.ts'
import type { SceneCamera } from './cameras.ts'
import { type Box, fitFlat, fitFromSide, type Margin, type Size } from './fit.ts'
import type { CameraControl } from './mapControl.ts'

interface Look {
  camera: SceneCamera
  control: CameraControl
  sceneSize: Size
}

/** The seconds of a move that the eye can follow and nobody waits for. */
const calm = 0.4

/** As good as none. */
const atOnce = 0.001

/** Steeper than a building is usually seen, so that walls don't hide the floors of narrow rooms. */
const angles = { azimuth: -Math.PI / 12, polar: (22 * Math.PI) / 180 }

/** A plan comes nearer; any other view turns to look from the side and above. */
export function approach({ camera, control, sceneSize }: Look, box: Box, margin: Margin): void {
  const seconds = wantsStillness() ? atOnce : calm
  if ('isOrthographicCamera' in camera) {
    const fit = fitFlat(box, sceneSize, margin)
    const { top, bottom } = camera as OrthographicCamera
    if (fit) control.glide({ ...fit, zoom: (top - bottom) / (fit.frustum.top - fit.frustum.bottom) }, seconds)
  } else {
    const fieldOfView = ((camera as PerspectiveCamera).fov * Math.PI) / 180
    const place = fitFromSide(box, sceneSize, fieldOfView, margin, angles)
    if (place) control.glide(place, seconds)
  }
}
