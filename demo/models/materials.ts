/** The colours, textures and materials of the 3D models. */

import { createWoodGrain } from '../pictures/woodGrain.ts'
import { type Material, parseColor, type Texture } from './graphModel.ts'

export const colors = {
  oak: '#d8bc94',
  walnut: '#a98a68',
  white: '#f7f6f3',
  steel: '#b9c0c6',
  graphite: '#4d565f',
  slate: '#7d8891',
  sage: '#a9bba6',
  sea: '#7fa3ad',
  sand: '#d9c9b0',
  clay: '#c98f76',
  linen: '#e6e1d6',
  red: '#c8544a',
}

export const textures: Texture[] = [
  { name: 'grain', image: createWoodGrain().toString('base64'), imageMimeType: 'image/png' },
]

const defaultMaterial: Material = {
  name: '',
  type: 'MESH',
  vertexColors: false,
  color: null,
  transparent: false,
  opacity: null,
  side: null,
  texture: null,
}

/** The colours of facades. A building's id decides which one it has. */
const facadeColors = ['#e6dccb', '#d9c3a5', '#c98d75', '#dfe3e2', '#e5cf9f', '#a9b8b4', '#c7ccd0']

/** Returns the materials of a building's model. The models of its floors refer to them by name. */
export function materialsOf(buildingId: number): Material[] {
  const facadeColor = facadeColors[buildingId % facadeColors.length]!
  return [
    // Scenes can change the colours of objects with this material, because it shows the colours of the vertices.
    { ...defaultMaterial, name: 'painted', vertexColors: true },
    { ...defaultMaterial, name: 'wall', color: parseColor('#faf8f4') },
    { ...defaultMaterial, name: 'wall top', color: parseColor('#8d979f') },
    { ...defaultMaterial, name: 'facade', color: parseColor(facadeColor) },
    { ...defaultMaterial, name: 'base', color: parseColor('#c9cbc9') },
    {
      ...defaultMaterial,
      name: 'glass',
      color: parseColor('#bcd6df'),
      transparent: true,
      opacity: 0.35,
      side: 'DOUBLE',
    },
    { ...defaultMaterial, name: 'unseen', color: parseColor('#ffffff'), transparent: true, opacity: 0 },
    { ...defaultMaterial, name: 'shadow', color: parseColor('#3a3020'), transparent: true, opacity: 0.07 },
    { ...defaultMaterial, name: 'grain', texture: 'grain' },
    { ...defaultMaterial, name: 'lines', type: 'LINE', vertexColors: true },
  ]
}
