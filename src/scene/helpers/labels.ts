/**
 * Creates labels that lie in a scene: text on rounded boxes, and numbers in circles. One pixel of their textures is a
 * centimetre in the scene.
 */

import { CircleGeometry, Mesh, type MeshBasicMaterial, PlaneGeometry, type Vector2Like } from 'three'
import { labelBehaviour, narrowLayout, type TextLayout } from './labelBehaviour.ts'
import { createTextureMaterial, drawCircle, fontOfSize, measureTextWidth, newContext } from './labelCanvas.ts'

export function makeTextPlane(textLines: readonly string[]): Mesh {
  return createTextLabel(textLines, labelBehaviour.textLayout, 'rgba(0,0,0,1)', labelBehaviour.hasSmoothTextures)
}

/** Creates a red text label, for components. */
export function makeComponentTextPlane(textLines: readonly string[]): Mesh {
  return createTextLabel(textLines, narrowLayout, '#ff0000', labelBehaviour.hasSmoothComponentTexts)
}

const textSize = 24

/** The free space around the box of a text label, in pixels. */
const boxMargin = 5

/** Creates a label with a transparent white box behind the text. */
function createTextLabel(lines: readonly string[], layout: TextLayout, color: string, isSmooth: boolean): Mesh {
  const textWidth = Math.max(0, ...lines.map(line => measureTextWidth(line, textSize)))
  const context = newContext(textWidth + 2 * layout.padding, layout.heightOf(lines.length))
  const { width, height } = context.canvas
  context.fillStyle = 'rgba(255,255,255,0.5)'
  context.strokeStyle = color
  context.beginPath()
  const boxWidth = Math.max(width - 2 * boxMargin, 0)
  const boxHeight = Math.max(height - 2 * boxMargin, 0)
  context.roundRect(boxMargin, boxMargin, boxWidth, boxHeight, layout.padding)
  context.fill()
  context.stroke()
  context.font = fontOfSize(textSize)
  context.textBaseline = layout.baseline
  context.fillStyle = color
  for (const [index, line] of lines.entries()) context.fillText(line, layout.padding, layout.baselineOf(index))
  return scaleToCentimetres(new Mesh(new PlaneGeometry(width, height), createTextureMaterial(context, isSmooth)))
}

function scaleToCentimetres(mesh: Mesh): Mesh {
  mesh.scale.setScalar(0.01)
  mesh.updateMatrix()
  return mesh
}

/** Creates a red circle with a number in it. `color` is the colour of the number. */
export function makeCircleNumber(number: unknown, color: string): Mesh {
  const text = String(number)
  return labelBehaviour.hasEqualCircles ? createDiscOfFixedSize(text, color) : createDiscOfTextWidth(text, color)
}

/** The font size of numbers in circles. */
const numberSize = 72

/** The free space on each side of the number, in pixels. */
const numberPadding = 36

/** The height of the canvas for a circle, in pixels. In `createDiscOfFixedSize`, it is higher for long texts. */
const circleCanvasHeight = 144

/**
 * Creates a disc that is larger for longer texts. Its radius, not its diameter, is the width of the text with its
 * padding.
 */
function createDiscOfTextWidth(text: string, color: string): Mesh {
  const context = newContext(measureTextWidth(text, numberSize) + 2 * numberPadding, circleCanvasHeight)
  const { width, height } = context.canvas
  drawNumberInCircle(context, text, color, {
    // The circle has always been drawn slightly off the centre.
    centre: { x: width / 2 + 0.5, y: height / 2 + 2.5 },
    radius: 54,
    lineWidth: 5,
    textStart: { x: numberPadding, y: height - numberPadding },
  })
  return createDisc(context, width)
}

/**
 * Creates a disc that has the same size for every text. Long texts are drawn on a larger canvas, which is scaled
 * down to the size of the disc. Therefore, long texts look smaller.
 */
function createDiscOfFixedSize(text: string, color: string): Mesh {
  const textWidth = measureTextWidth(text, numberSize)
  const canvasSize = Math.max(textWidth + 2 * numberPadding, circleCanvasHeight)
  const context = newContext(canvasSize, canvasSize)
  const centre = { x: canvasSize / 2, y: canvasSize / 2 }
  const spaceAroundText = 20
  drawNumberInCircle(context, text, color, {
    centre,
    radius: Math.max(textWidth, numberSize) / 2 + spaceAroundText,
    lineWidth: canvasSize / 25,
    textStart: { x: centre.x - textWidth / 2, y: centre.y + numberSize / 2 },
  })
  const discRadius = 108
  return createDisc(context, discRadius)
}

/** Where a circle and the number in it are on their canvas, in pixels. */
interface CircleLayout {
  centre: Vector2Like
  radius: number
  lineWidth: number
  /** The left end of the text's baseline. */
  textStart: Vector2Like
}

function drawNumberInCircle(
  context: CanvasRenderingContext2D,
  text: string,
  color: string,
  { centre, radius, lineWidth, textStart }: CircleLayout,
): void {
  context.fillStyle = 'rgba(255,255,255,0.6)'
  context.strokeStyle = 'rgba(255,0,0,0.75)'
  context.lineWidth = lineWidth
  drawCircle(context, centre.x, centre.y, radius)
  context.font = fontOfSize(numberSize)
  context.fillStyle = color
  context.fillText(text, textStart.x, textStart.y)
}

/** Creates a disc that shows the canvas. The radius is in centimetres. */
function createDisc(context: CanvasRenderingContext2D, radius: number): Mesh {
  return scaleToCentimetres(new Mesh(new CircleGeometry(radius, 48), createTextureMaterial(context)))
}

/**
 * Removes a label or icon from its scene, and releases its geometry and texture. Its material isn't disposed, because
 * three.js would then compile the shader again for the next label.
 */
export function disposeTexturedMesh(mesh: Mesh): void {
  mesh.removeFromParent()
  mesh.geometry.dispose()
  const { map } = mesh.material as MeshBasicMaterial
  map?.dispose()
}
