/**
 * Creates the textures and materials of graph models. Geometries refer to materials by name, and materials to textures.
 */

import {
  BackSide,
  Color,
  DoubleSide,
  FrontSide,
  LinearFilter,
  LineBasicMaterial,
  type Material,
  MeshPhongMaterial,
  type Side,
  Texture,
} from 'three'
import type { GModelInst } from './gModelInst.ts'
import type { GColor, GMaterial, GTexture } from './graphModel.ts'
import { modelBehaviour } from './modelBehaviour.ts'

export function toThreeColor({ r, g, b }: GColor): Color {
  return new Color(r, g, b)
}

/** Adds a texture. Its image is decoded asynchronously, and then the scene is drawn again. */
export function addTexture(models: GModelInst, { name, image: base64Image, imageMimeType }: GTexture): void {
  if (models.textures[name]) return
  const texture = new Texture()
  if (!modelBehaviour.usesMipmaps) texture.minFilter = LinearFilter
  models.textures[name] = texture

  const image = new Image()
  image.onload = () => {
    texture.image = image
    texture.needsUpdate = true
    models.requestRender()
  }
  image.onerror = () => console.error(`The image of the texture "${name}" can't be read.`)
  image.src = `data:${imageMimeType};base64,${base64Image}`
}

const sidesByName: Record<string, Side> = { BACK: BackSide, DOUBLE: DoubleSide }

export function addMaterial(models: GModelInst, material: GMaterial): void {
  const { name, type, vertexColors, color, transparent, opacity, side, texture } = material
  if (models.materials[name]) return
  const parameters = {
    vertexColors: vertexColors === true,
    transparent,
    opacity: opacity ?? 1,
    side: sidesByName[side ?? ''] ?? FrontSide,
    map: (texture && models.textures[texture]) || null,
    ...(color && { color: toThreeColor(color) }),
  }
  if (type === 'MESH') models.materials[name] = new MeshPhongMaterial({ ...parameters, specular: 0 })
  if (type === 'LINE') models.materials[name] = new LineBasicMaterial(parameters)
}

/** The materials for geometries whose own material is missing in the model. They show the vertex colours. */
const fallbackMaterials = {
  mesh: new MeshPhongMaterial({ vertexColors: true, specular: 0 }),
  line: new LineBasicMaterial({ vertexColors: true }),
}

export type DrawableKind = keyof typeof fallbackMaterials

export function findMaterial(models: GModelInst, name: string, kind: DrawableKind): Material {
  return models.materials[name] ?? fallbackMaterials[kind]
}

/** Creates the material of all texts. It uses flat shading because the geometries of texts have no normals. */
export function createTextMaterial(): MeshPhongMaterial {
  return new MeshPhongMaterial({ vertexColors: true, specular: 0, flatShading: true })
}
