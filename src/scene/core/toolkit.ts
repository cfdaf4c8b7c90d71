/** The toolkit's settings for the whole page. Whatever makes colours or cameras imports this for its effect. */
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

/** Colours reach the screen as the server sent them. The renderer does its part in `renderer.ts`. */
ColorManagement.enabled = false

CameraControls.install({
  THREE: { Vector2, Vector3, Vector4, Quaternion, Matrix4, Spherical, Box3, Sphere, Raycaster },
})
