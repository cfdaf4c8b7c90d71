/** The materials that all models share, and the colours of a calm, bright house. */
import { grain } from '../pictures/grain.ts'
import { colorOf, type Material, type Texture } from './graphModel.ts'

export const colors = {
  oak: '#d8bc94',
  walnut: '#a98a68',
  white: '#f7f6f3',
  cream: '#ece7dd',
  steel: '#b9c0c6',
  graphite: '#4d565f',
  slate: '#7d8891',
  sage: '#a9bba6',
  sea: '#7fa3ad',
  sand: '#d9c9b0',
  clay: '#c98f76',
  linen: '#e6e1d6',
  red: '#c8544a',
  leaf: '#7f9f74',
}

export const textures: Texture[] = [{ name: 'grain', image: grain().toString('base64'), imageMimeType: 'image/png' }]

const plain: Material = {
  name: '',
  type: 'MESH',
  vertexColors: false,
  color: null,
  transparent: false,
  opacity: null,
  side: null,
  texture: null,
}

/** Each building has a facade of its own. */
const facades = ['#e6dccb', '#d9c3a5', '#c98d75', '#dfe3e2', '#e5cf9f', '#a9b8b4', '#c7ccd0']

export const materialsOf = (buildingId: number): Material[] => [
  /** Shows the colours of its vertices, and so whatever colour a scene gives them. */
  { ...plain, name: 'painted', vertexColors: true },
  { ...plain, name: 'wall', color: colorOf('#faf8f4') },
  { ...plain, name: 'wall top', color: colorOf('#8d979f') },
  { ...plain, name: 'facade', color: colorOf(facades[buildingId % facades.length]!) },
  { ...plain, name: 'base', color: colorOf('#c9cbc9') },
  { ...plain, name: 'glass', color: colorOf('#bcd6df'), transparent: true, opacity: 0.35, side: 'DOUBLE' },
  { ...plain, name: 'unseen', color: colorOf('#ffffff'), transparent: true, opacity: 0 },
  { ...plain, name: 'shadow', color: colorOf('#3a3020'), transparent: true, opacity: 0.07 },
  { ...plain, name: 'grain', texture: 'grain' },
  { ...plain, name: 'lines', type: 'LINE', vertexColors: true },
]
