/** Global settings of three.js and camera-controls. Import this file wherever colours or cameras are created. */

import CameraControls from 'camera-controls'
import {
  Box3,
  ColorManagement,
  Matrix4,
  Quaternion,
  Raycaster,
  Sphere,
  Spherical,
  Vector2,
  Vector3,
  Vector4,
} from 'three'

// Colours appear as servers send them, without conversion. `renderer.ts` does the same for the output.
ColorManagement.enabled = false

CameraControls.install({
  THREE: { Vector2, Vector3, Vector4, Quaternion, Matrix4, Spherical, Box3, Sphere, Raycaster },
})

/** The intensity at which a light shows surfaces in their full colour: three.js divides the light they reflect by π. */
export const lightUnit = Math.PI
