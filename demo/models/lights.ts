/** Soft light from above and two sides. Together they give a surface that faces up exactly its own colour. */
import { colorOf, type Light, type Vector3 } from './graphModel.ts'
import { unit, vector } from './surfaces.ts'

const directed: { from: Vector3; intensity: number }[] = [
  { from: vector(-0.5, -0.8, 1.2), intensity: 0.27 },
  { from: vector(0.7, 0.5, 0.6), intensity: 0.11 },
]

export const lights: Light[] = [
  {
    type: 'AMBIENT',
    intensity: 1 - directed.reduce((sum, { from, intensity }) => sum + intensity * unit(from).z, 0),
    position: vector(0, 0, 0),
  },
  ...directed.map(({ from, intensity }) => ({
    type: 'DIRECTIONAL' as const,
    intensity,
    position: vector(from.x * 100, from.y * 100, from.z * 100),
  })),
].map(light => ({ ...light, color: colorOf('#ffffff'), target: vector(0, 0, 0) }) as Light)
