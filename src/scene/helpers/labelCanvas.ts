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

export function drawCircle(context: CanvasRenderingContext2D, centreX: number, centreY: number, radius: number): void {
  context.beginPath()
  context.arc(centreX, centreY, radius, 0, 2 * Math.PI)
  context.fill()
  context.stroke()
}

/**
 * Draws a circle in the middle between these sides. Scripts can call this function as `roundCircleNoPadding`, so its
 * parameters must keep their order.
 */
function drawCircleBetween(
  context: CanvasRenderingContext2D,
  left: number,
  top: number,
  right: number,
  bottom: number,
  radius: number,
): void {
  drawCircle(context, (left + right) / 2, (top + bottom) / 2, radius)
}

/** Like `drawCircleBetween`, but the circle is 1.5 times as large, and to the lower right of the middle. */
function drawEnlargedCircleBetween(
  context: CanvasRenderingContext2D,
  left: number,
  top: number,
  right: number,
  bottom: number,
  radius: number,
): void {
  const middle = { x: (left + right) / 2, y: (top + bottom) / 2 }
  const shift = { x: 3, y: 5 }
  const enlargement = 1.5
  drawCircle(context, middle.x + shift.x, middle.y + shift.y, enlargement * radius)
}

/** The circle functions that are exposed to scripts in this framework version. */
export const circleFunctionsForScripts = {
  ...(labelBehaviour.publishesRoundCircle && { roundCircle: drawEnlargedCircleBetween }),
  ...(labelBehaviour.hasEqualCircles && { roundCircleNoPadding: drawCircleBetween }),
}
