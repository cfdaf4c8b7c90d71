/**
 * Creates labels that lie in a scene: text on rounded boxes, and numbers in circles. One pixel of their textures is a
 * centimetre in the scene.
 */

import { CircleGeometry, Mesh, type MeshBasicMaterial, PlaneGeometry } from 'three'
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

/** Creates a label with a transparent white box behind the text. */
function createTextLabel(lines: readonly string[], layout: TextLayout, color: string, isSmooth: boolean): Mesh {
  const textWidth = Math.max(0, ...lines.map(line => measureTextWidth(line, textSize)))
  const context = newContext(textWidth + 2 * layout.padding, layout.heightOf(lines.length))
  const { width, height } = context.canvas
  context.fillStyle = 'rgba(255,255,255,0.5)'
  context.strokeStyle = color
  context.beginPath()
  context.roundRect(5, 5, Math.max(width - 10, 0), Math.max(height - 10, 0), layout.padding)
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
  return labelBehaviour.hasEqualCircles ? createCircleOfFixedSize(text, color) : createCircleByTextWidth(text, color)
}

/** The font size of numbers in circles. */
const numberSize = 72

/** The free space on each side of the number, in pixels. */
const numberPadding = 36

/** The height of the canvas for a circle, in pixels. */
const circleCanvasHeight = 144

const circleFill = 'rgba(255,255,255,0.6)'
const circleStroke = 'rgba(255,0,0,0.75)'

/** Creates a circle whose size depends on the width of the text. */
function createCircleByTextWidth(text: string, color: string): Mesh {
  const context = newContext(measureTextWidth(text, numberSize) + 2 * numberPadding, circleCanvasHeight)
  const { width, height } = context.canvas
  context.fillStyle = circleFill
  context.strokeStyle = circleStroke
  context.lineWidth = 5
  // The circle has always been drawn slightly off the centre.
  const centre = { x: width / 2 + 0.5, y: height / 2 + 2.5 }
  const drawnRadius = 54
  drawCircle(context, centre.x, centre.y, drawnRadius)
  context.font = fontOfSize(numberSize)
  context.fillStyle = color
  context.fillText(text, numberPadding, height - numberPadding)
  return createDisc(context, width)
}

/** Creates a circle of the same size for every text. Long texts are smaller. */
function createCircleOfFixedSize(text: string, color: string): Mesh {
  const textWidth = measureTextWidth(text, numberSize)
  const canvasSize = Math.max(textWidth + 2 * numberPadding, circleCanvasHeight)
  const context = newContext(canvasSize, canvasSize)
  context.fillStyle = circleFill
  context.strokeStyle = circleStroke
  context.lineWidth = canvasSize / 25
  const centre = canvasSize / 2
  const drawnRadius = Math.max(textWidth, numberSize) / 2 + 20
  drawCircle(context, centre, centre, drawnRadius)
  context.font = fontOfSize(numberSize)
  context.fillStyle = color
  context.fillText(text, centre - textWidth / 2, centre + numberSize / 2)
  const discRadius = 108
  return createDisc(context, discRadius)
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
