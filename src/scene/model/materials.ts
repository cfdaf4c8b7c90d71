/** A graph model's textures and materials, by the names under which its geometries ask for them. */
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
import { modelForm } from './modelForm.ts'

export function colorOf({ r, g, b }: GColor): Color {
  return new Color(r, g, b)
}

/** The picture is seen as soon as it has been read. */
export function addTexture(inst: GModelInst, { name, image, imageMimeType }: GTexture): void {
  if (inst.textures[name]) return
  const texture = new Texture()
  if (modelForm.readsTexturesPlainly) texture.minFilter = LinearFilter
  inst.textures[name] = texture
  const picture = new Image()
  picture.onload = () => {
    texture.image = picture
    texture.needsUpdate = true
    inst.requestRender()
  }
  picture.onerror = () => console.error(`The picture of the texture "${name}" can't be read.`)
  picture.src = `data:${imageMimeType};base64,${image}`
}

const sides: Record<string, Side> = { BACK: BackSide, DOUBLE: DoubleSide }

export function addMaterial(inst: GModelInst, material: GMaterial): void {
  const { name, type, vertexColors, color, transparent, opacity, side, texture } = material
  if (inst.materials[name]) return
  const settings = {
    vertexColors: vertexColors === true,
    transparent,
    opacity: opacity ?? 1,
    side: sides[side ?? ''] ?? FrontSide,
    map: (texture && inst.textures[texture]) || null,
    ...(color && { color: colorOf(color) }),
  }
  if (type === 'MESH') inst.materials[name] = new MeshPhongMaterial({ ...settings, specular: 0 })
  if (type === 'LINE') inst.materials[name] = new LineBasicMaterial(settings)
}

/** What names a material that there isn't is drawn all the same, in its own colours or in white. */
const plain = {
  mesh: new MeshPhongMaterial({ vertexColors: true, specular: 0 }),
  line: new LineBasicMaterial({ vertexColors: true }),
}

export function materialOf(inst: GModelInst, name: string, kind: keyof typeof plain): Material {
  return inst.materials[name] ?? plain[kind]
}

/** One for all texts. It shows their colours, and works out by itself which way they face. */
export function newTextMaterial(): MeshPhongMaterial {
  return new MeshPhongMaterial({ vertexColors: true, specular: 0, flatShading: true })
}
