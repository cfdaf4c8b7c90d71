/** The materials that all models share, and the colours of a calm, bright house. */
import { colorOf, type Material } from './graphModel.ts'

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

export const materials: Material[] = [
  /** Shows the colours of its vertices, and so whatever colour a scene gives them. */
  { ...plain, name: 'painted', vertexColors: true },
  { ...plain, name: 'wall', color: colorOf('#f3f1ec') },
  { ...plain, name: 'wall top', color: colorOf('#8d979f') },
  { ...plain, name: 'facade', color: colorOf('#d5c7b2') },
  { ...plain, name: 'base', color: colorOf('#a7aeb2') },
  { ...plain, name: 'glass', color: colorOf('#bcd6df'), transparent: true, opacity: 0.35, side: 'DOUBLE' },
  { ...plain, name: 'unseen', color: colorOf('#ffffff'), transparent: true, opacity: 0 },
  { ...plain, name: 'lines', type: 'LINE', vertexColors: true },
]
