/**
 * Texts that are read from any distance and side: they are drawn larger where they would be too small, and turned where
 * they would stand on their heads. The graphics processor does it, so that thousands follow a finger.
 */
import type { Camera, MeshPhongMaterial } from 'three'

/** The least height of letters that can be read, in pixels. */
export const leastReadable = 11

export interface ReadableTexts {
  readonly material: MeshPhongMaterial
  /** For the next frame. */
  lookFrom(camera: Camera, pixelsPerMetre: number): void
}

/** The geometry has the attribute `growth`, as `cutLines` writes it. */
export function readableTexts(textMaterial: MeshPhongMaterial, life: AbortSignal): ReadableTexts {
  const least = { value: 0 }
  const side = { value: 1 }
  const material = textMaterial.clone()
  life.addEventListener('abort', () => material.dispose())
  // Half a number behind a wall would be read as another one.
  Object.assign(material, { depthTest: false, depthWrite: false, transparent: true })
  material.onBeforeCompile = shader => {
    Object.assign(shader.uniforms, { least, side })
    shader.vertexShader = `
      attribute vec4 growth;
      uniform float least;
      uniform float side;
      ${shader.vertexShader.replace(
        '#include <begin_vertex>',
        `float times = clamp(least / growth.z, 1.0, growth.w);
        vec3 transformed = vec3(growth.xy + (position.xy - growth.xy) * times * side, position.z);`,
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

/** From 1, where a floor's north is up on the screen, to -1, where it is down. */
function uprightnessOf({ matrixWorld: { elements } }: Camera): number {
  const [east, north] = [elements[4]!, elements[5]!]
  return north / (Math.hypot(east, north) || 1)
}
