/** The lights of all models: soft light from above, and two weak lights from the sides. */

import { type Light, parseColor, type Vector3 } from './graphModel.ts'
import { normalize, vector } from './surfaces.ts'

interface DirectionalLight {
  /** The direction from which the light comes. */
  direction: Vector3
  intensity: number
}

const directionalLights: DirectionalLight[] = [
  { direction: vector(-0.5, -0.8, 1.2), intensity: 0.27 },
  { direction: vector(0.7, 0.5, 0.6), intensity: 0.11 },
]

/** The ambient light adds what horizontal surfaces need to appear exactly in their own colours. */
const ambientIntensity =
  1 - directionalLights.reduce((sum, { direction, intensity }) => sum + intensity * normalize(direction).z, 0)

export const lights: Light[] = [
  createLight('AMBIENT', ambientIntensity, vector(0, 0, 0)),
  ...directionalLights.map(({ direction: { x, y, z }, intensity }) =>
    createLight('DIRECTIONAL', intensity, vector(x * 100, y * 100, z * 100)),
  ),
]

function createLight(type: Light['type'], intensity: number, position: Vector3): Light {
  return { type, intensity, position, color: parseColor('#ffffff'), target: vector(0, 0, 0) }
}
