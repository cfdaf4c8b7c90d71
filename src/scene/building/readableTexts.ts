/**
 * Texts that are read from any distance and side, and on any colour: they are drawn larger where they would be too small,
 * turned where they would stand on their heads, and have a white edge. The graphics processor does it, so that thousands
 * follow a finger.
 */
import { type BufferGeometry, type Camera, InstancedBufferGeometry, type MeshPhongMaterial } from 'three'

/** The least height of letters that can be read, in pixels. */
export const leastReadable = 11

/** Around each letter, in pixels. */
const edgeWidth = 1.5

export interface ReadableTexts {
  readonly material: MeshPhongMaterial
  /** For the next frame. */
  lookFrom(camera: Camera, pixelsPerMetre: number): void
}

/** For geometries from `withEdges`. */
export function readableTexts(textMaterial: MeshPhongMaterial, life: AbortSignal): ReadableTexts {
  const least = { value: 0 }
  const side = { value: 1 }
  const material = textMaterial.clone()
  life.addEventListener('abort', () => material.dispose())
  // Half a number behind a wall would be read as another one.
  Object.assign(material, { depthTest: false, depthWrite: false, transparent: true })
  // A line stands in the middle of its text until those beside it are about to show.
  material.onBeforeCompile = shader => {
    Object.assign(shader.uniforms, { least, side })
    shader.vertexShader = `
      attribute vec4 growth;
      attribute vec4 outline;
      uniform float least;
      uniform float side;
      ${shader.vertexShader
        .replace(
          '#include <begin_vertex>',
          `vec2 pivot = growth.xy;
          float size = growth.z;
          float rise = 2.0 * outline.z * size;
          float neighbour = 2.0 * outline.w * size;
          float scale = clamp(least / size, 1.0, growth.w);
          // The line moves to its pivot's height until the lines beside it are readable.
          vec2 middle = vec2(0.0, rise);
          float apart = smoothstep(0.95, 0.98, neighbour / least);
          vec2 grown = middle * apart + (position.xy - pivot - middle) * scale;
          if (isEdge) grown += 2.0 * outline.xy * least * ${edgeWidth / leastReadable};
          vec3 transformed = vec3(pivot + grown * side, position.z);`,
        )
        .replace(
          '#include <color_vertex>',
          `#include <color_vertex>
          bool isEdge = gl_InstanceID == 0;
          if (isEdge) vColor.rgb = vec3(1.0);`,
        )}`
  }
  return {
    material,
    lookFrom(camera, pixelsPerMetre) {
      least.value = leastReadable / pixelsPerMetre
      const uprightness = uprightnessOf(camera)
      // Seen from the side they stay as they are: they would turn to and fro under a finger.
      if (Math.abs(uprightness) > 0.2) side.value = Math.sign(uprightness)
    },
  }
}

/** All texts are drawn twice: first the edges, then the letters. They have to be such as may grow. */
export function withEdges({ attributes, index, groups }: BufferGeometry): BufferGeometry {
  return Object.assign(new InstancedBufferGeometry(), { attributes, index, groups, instanceCount: 2 })
}

/** From 1, where a floor's north is up on the screen, to -1, where it is down. */
function uprightnessOf({ matrixWorld: { elements } }: Camera): number {
  const [east, north] = [elements[4]!, elements[5]!]
  return north / (Math.hypot(east, north) || 1)
}
