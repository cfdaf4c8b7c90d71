/**
 * The material of texts that are readable from any distance and direction. It enlarges small texts, rotates texts that
 * would be upside down, and gives all texts a white outline. All this happens in the vertex shader, because thousands
 * of texts have to follow the camera.
 */

import { type BufferGeometry, type Camera, InstancedBufferGeometry, type MeshPhongMaterial } from 'three'
import { minReadableFontPixels } from './textBlocks.ts'

/** The width of the outline around the letters, in pixels. */
const outlineWidth = 1.5

export interface ReadableTextMaterial {
  readonly material: MeshPhongMaterial
  /** Enlarges and rotates the texts so that they are readable with this camera. Call this before each frame. */
  update(camera: Camera, pixelsPerMetre: number): void
}

/** The values of the uniform `textDirection`. Reversed texts are rotated by 180 degrees. */
const textDirection = { normal: 1, reversed: -1 }

/**
 * Creates a copy of `textMaterial` that keeps texts readable from far away, and gives the letters a white outline. The
 * copy works only with geometries from `addOutlines`. They draw each text twice: first the outline, then the letters.
 * The material is disposed when the signal is aborted.
 */
export function createReadableTextMaterial(textMaterial: MeshPhongMaterial, signal: AbortSignal): ReadableTextMaterial {
  const uniforms = {
    /** The smallest readable font size, in metres. */
    minSize: { value: 0 },
    textDirection: { value: textDirection.normal },
  }
  const material = textMaterial.clone()
  signal.addEventListener('abort', () => material.dispose())
  // Walls must not hide parts of a text: a room number could be mistaken for another one.
  Object.assign(material, { depthTest: false, depthWrite: false, transparent: true })
  material.onBeforeCompile = shader => {
    Object.assign(shader.uniforms, uniforms)
    shader.vertexShader = extendVertexShader(shader.vertexShader)
  }

  return {
    material,
    update(camera, pixelsPerMetre) {
      uniforms.minSize.value = minReadableFontPixels / pixelsPerMetre
      // While north is on the left or right of the screen, the texts keep their direction. Otherwise, small movements
      // of the camera would turn them back and forth.
      const northOnScreen = upComponentOfNorth(camera)
      const isNorthAtTop = northOnScreen > 0.2
      const isNorthAtBottom = northOnScreen < -0.2
      if (isNorthAtTop) uniforms.textDirection.value = textDirection.normal
      if (isNorthAtBottom) uniforms.textDirection.value = textDirection.reversed
    },
  }
}

const declarations = `
  attribute vec4 scaling;
  attribute vec4 outline;
  uniform float minSize;
  uniform float textDirection;`

/**
 * Sets the colour of a vertex. Each text is drawn twice: first its white outline, and then the letters in their colour.
 */
const colorChunk = `
  #include <color_vertex>
  bool isOutline = gl_InstanceID == 0;
  if (isOutline) vColor.rgb = vec3(1.0);`

/** Sets the position of a vertex. The attributes `scaling` and `outline` are explained in `textGeometry.ts`. */
const positionChunk = `
  vec2 pivot = scaling.xy;
  float size = scaling.z;
  float maxScale = scaling.w;
  vec2 outlineOffset = 2.0 * outline.xy;
  float heightAbovePivot = 2.0 * outline.z * size;
  float maxSizeOfOtherLines = 2.0 * outline.w * size;

  float scale = clamp(minSize / size, 1.0, maxScale);
  vec2 middle = vec2(0.0, heightAbovePivot);
  // As long as the other lines of the block are too small to be shown, the text is centred on the pivot.
  float visibilityOfOtherLines = smoothstep(0.95, 0.98, maxSizeOfOtherLines / minSize);
  vec2 offset = middle * visibilityOfOtherLines + (position.xy - pivot - middle) * scale;
  if (isOutline) offset += outlineOffset * minSize * ${outlineWidth / minReadableFontPixels};
  vec3 transformed = vec3(pivot + offset * textDirection, position.z);`

function extendVertexShader(vertexShader: string): string {
  const body = vertexShader
    .replace('#include <color_vertex>', colorChunk)
    .replace('#include <begin_vertex>', positionChunk)
  return `${declarations}\n${body}`
}

/** Returns a geometry that draws the texts twice: first their outlines, then their letters. */
export function addOutlines({ attributes, index, groups }: BufferGeometry): BufferGeometry {
  return Object.assign(new InstancedBufferGeometry(), { attributes, index, groups, instanceCount: 2 })
}

/**
 * Returns 1 if north is at the top of the screen, -1 if it is at the bottom, and numbers between for other directions.
 */
function upComponentOfNorth({ matrixWorld: { elements } }: Camera): number {
  // The second column of the matrix is the camera's up direction in world coordinates.
  const [upX, upY] = [elements[4]!, elements[5]!]
  return upY / (Math.hypot(upX, upY) || 1)
}
