/** Draws the textures of labels and icons. */

import { CanvasTexture, LinearFilter, MeshBasicMaterial, NearestFilter, RepeatWrapping } from 'three'
import { labelBehaviour } from './labelBehaviour.ts'
import '../core/threeSetup.ts'

export function newContext(width: number, height: number): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  return canvas.getContext('2d')!
}

export const fontOfSize = (size: number) => `${size}pt Arial, sans-serif`

export function measureTextWidth(text: string, fontSize: number): number {
  const context = newContext(1, 1)
  context.font = fontOfSize(fontSize)
  return context.measureText(text).width
}

/** Smooth textures have no mipmaps. Others show sharp pixels when they are enlarged. */
export function createTextureMaterial(
  { canvas }: CanvasRenderingContext2D,
  isSmooth = labelBehaviour.hasSmoothTextures,
): MeshBasicMaterial {
  const texture = new CanvasTexture(canvas)
  if (isSmooth) {
    texture.minFilter = LinearFilter
  } else {
    texture.wrapS = RepeatWrapping
    texture.magFilter = NearestFilter
  }
  return new MeshBasicMaterial({ map: texture, transparent: true })
}

/**
 * Draws a circle to the lower right of the area's centre, with 1.5 times the radius. The labels in scenes have always
 * looked like this.
 */
export function roundCircle(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
): void {
  drawCircle(context, (x + width) / 2 + 3, (y + height) / 2 + 5, 1.5 * radius)
}

export function roundCircleNoPadding(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
): void {
  drawCircle(context, (x + width) / 2, (y + height) / 2, radius)
}

function drawCircle(context: CanvasRenderingContext2D, centreX: number, centreY: number, radius: number): void {
  context.beginPath()
  context.arc(centreX, centreY, radius, 0, 2 * Math.PI)
  context.fill()
  context.stroke()
}

/** The circle functions that are exposed to scripts in this framework version. */
export const circleFunctionsForScripts = {
  ...(labelBehaviour.publishesRoundCircle && { roundCircle }),
  ...(labelBehaviour.hasEqualCircles && { roundCircleNoPadding }),
}
