/**
 * Labels and signs that lie in a scene: each is a canvas on a shape of its own, and belongs to who asked for it. A
 * pixel of a label is a centimetre.
 */
import {
  CanvasTexture,
  CircleGeometry,
  EdgesGeometry,
  LinearFilter,
  LineBasicMaterial,
  LineSegments,
  Mesh,
  MeshBasicMaterial,
  NearestFilter,
  PlaneGeometry,
  RepeatWrapping,
} from 'three'
import { dataSources } from '../../catalogue/dataSources.ts'
import { callServer } from '../../catalogue/serverCalls.ts'
import componentIcon from '../../components/icons/component.svg?raw'
import { framework } from '../../core/framework.ts'
import { imageDataUrl } from '../../core/imageDataUrl.ts'
import { formAt } from '../../core/versions.ts'
import '../core/threeSetup.ts'

function newContext(width: number, height: number): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  return canvas.getContext('2d')!
}

const fontOf = (points: number) => `${points}pt Arial, sans-serif`

function widthOf(text: string, points: number): number {
  const context = newContext(1, 1)
  context.font = fontOf(points)
  return context.measureText(text).width
}

/** Smooth pictures have soft pixels from near, and no smaller copies for who looks from afar. */
function materialOf({ canvas }: CanvasRenderingContext2D, isSmooth: boolean): MeshBasicMaterial {
  const map = new CanvasTexture(canvas)
  if (isSmooth) map.minFilter = LinearFilter
  else Object.assign(map, { wrapS: RepeatWrapping, magFilter: NearestFilter })
  return new MeshBasicMaterial({ map, transparent: true })
}

function inCentimetres(mesh: Mesh): Mesh {
  mesh.scale.setScalar(0.01)
  mesh.updateMatrix()
  return mesh
}

interface TextPlaneForm {
  padding: number
  color: string
  baseline: CanvasTextBaseline
  isSmooth: boolean
  heightOf(lines: number): number
  /** Where a line is written, counted from the top. */
  topOf(line: number): number
}

/** Lines of text on a box that lets the floor shine through. */
function textPlane(lines: readonly string[], form: TextPlaneForm): Mesh {
  const { padding, color, baseline, isSmooth, heightOf, topOf } = form
  const width = Math.max(0, ...lines.map(line => widthOf(line, 24))) + 2 * padding
  const context = newContext(width, heightOf(lines.length))
  const { canvas } = context
  context.fillStyle = 'rgba(255,255,255,0.5)'
  context.strokeStyle = color
  context.beginPath()
  context.roundRect(5, 5, Math.max(canvas.width - 10, 0), Math.max(canvas.height - 10, 0), padding)
  context.fill()
  context.stroke()
  context.font = fontOf(24)
  context.textBaseline = baseline
  context.fillStyle = color
  for (const [index, line] of lines.entries()) context.fillText(line, padding, topOf(index))
  return inCentimetres(new Mesh(new PlaneGeometry(canvas.width, canvas.height), materialOf(context, isSmooth)))
}

const narrowLines: Omit<TextPlaneForm, 'color' | 'isSmooth'> = {
  padding: 12,
  baseline: 'alphabetic',
  heightOf: lines => 6 + 42 * lines,
  topOf: line => (line === 0 ? 36 : 42 + 36 * line),
}

const wideLines: typeof narrowLines = {
  padding: 16,
  baseline: 'middle',
  heightOf: lines => 32 + 40 * lines,
  topOf: line => 40 + 40 * line,
}

interface LabelForm {
  text: typeof narrowLines
  hasEvenCircles: boolean
  /** The pictures of all labels but components' texts. */
  isSmooth: boolean
  hasSmoothComponentTexts: boolean
  /** Scripts find the circles' function too. */
  sharesCircle: boolean
  /** Scripts name a component's icon by its id, and its picture is fetched for them. */
  fetchesIcons: boolean
}

/** What the labels do otherwise in the framework's versions. */
const form = formAt<LabelForm>(
  {
    '1.7': {
      text: narrowLines,
      hasEvenCircles: false,
      isSmooth: false,
      hasSmoothComponentTexts: false,
      sharesCircle: false,
      fetchesIcons: true,
    },
    '1.32': { isSmooth: true },
    '1.33': { hasSmoothComponentTexts: true },
    '1.34': { sharesCircle: true, fetchesIcons: false },
    '2.0': { hasEvenCircles: true },
    '2.5': { text: wideLines, hasEvenCircles: false, isSmooth: false, hasSmoothComponentTexts: false },
  },
  framework,
)

export function makeTextPlane(textLines: readonly string[]): Mesh {
  return textPlane(textLines, { ...form.text, color: 'rgba(0,0,0,1)', isSmooth: form.isSmooth })
}

/** Red, for components. */
export function makeComponentTextPlane(textLines: readonly string[]): Mesh {
  return textPlane(textLines, { ...narrowLines, color: '#ff0000', isSmooth: form.hasSmoothComponentTexts })
}

type CircleArea = [context: CanvasRenderingContext2D, x: number, y: number, width: number, height: number, r: number]

/**
 * Beside the middle of the area, and half as large again as it is told: labels in scenes have always looked like this.
 */
function roundCircle(...[context, x, y, width, height, r]: CircleArea): void {
  drawCircle(context, (x + width) / 2 + 3, (y + height) / 2 + 5, 1.5 * r)
}

function roundCircleNoPadding(...[context, x, y, width, height, r]: CircleArea): void {
  drawCircle(context, (x + width) / 2, (y + height) / 2, r)
}

function drawCircle(context: CanvasRenderingContext2D, x: number, y: number, radius: number): void {
  context.beginPath()
  context.arc(x, y, radius, 0, 2 * Math.PI)
  context.fill()
  context.stroke()
}

/** What scripts find of them. */
export const circleFunctionsForScripts = {
  ...(form.sharesCircle && { roundCircle }),
  ...(form.hasEvenCircles && { roundCircleNoPadding }),
}

/** A number in a red circle. */
export function makeCircleNumber(number: unknown, color: string): Mesh {
  const text = String(number)
  return form.hasEvenCircles ? evenCircle(text, color) : circleByWidth(text, color)
}

const red = 'rgba(255,0,0,0.75)'
const veil = 'rgba(255,255,255,0.6)'

/** The disc is as large as the text is wide. */
function circleByWidth(text: string, color: string): Mesh {
  const context = newContext(widthOf(text, 72) + 72, 144)
  context.fillStyle = veil
  context.strokeStyle = red
  context.lineWidth = 5
  roundCircle(context, 5, 5, context.canvas.width - 10, 134, 36)
  context.font = fontOf(72)
  context.fillStyle = color
  context.fillText(text, 36, 108)
  return inCentimetres(new Mesh(new CircleGeometry(context.canvas.width, 48), materialOf(context, form.isSmooth)))
}

/** All discs have one size, and a long text is smaller on its own. */
function evenCircle(text: string, color: string): Mesh {
  const width = widthOf(text, 72)
  const side = Math.max(width + 72, 144)
  const context = newContext(side, side)
  context.fillStyle = veil
  context.strokeStyle = red
  context.lineWidth = side / 25
  roundCircleNoPadding(context, 0, 0, side, side, Math.max(72, width) / 2 + 20)
  context.font = fontOf(72)
  context.fillStyle = color
  context.fillText(text, side / 2 - width / 2, side / 2 + 36)
  return inCentimetres(new Mesh(new CircleGeometry(108, 48), materialOf(context, form.isSmooth)))
}

/**
 * Takes a label, sign or icon out of its scene, and its picture out of the graphics memory. What the graphics processor
 * has made ready for its material stays: the next one is drawn with it.
 */
export function disposeLabel(label: Mesh): void {
  label.removeFromParent()
  label.geometry.dispose()
  const { map } = label.material as MeshBasicMaterial
  map?.dispose()
}

const iconRadius = 0.64

/** What taps on a component's icon are told by. */
interface IconMarks {
  componentId: number
  isHitbox: boolean
}

const defaultIcon = `data:image/svg+xml,${encodeURIComponent(componentIcon.replace('<svg', '<svg width="64" height="64"'))}`

/** A picture that can't be loaded gives way to the default one, as a missing one does: the caller counts the icons. */
export function makeComponentIcon(
  componentId: number,
  color: string,
  source: string | null | undefined,
  onComplete: (icon: Mesh & IconMarks) => void,
): void {
  const context = newContext(64, 64)
  context.fillStyle = color
  roundCircle(context, 5, 5, 54, 54, 32)
  const picture = new Image()
  const finish = () => {
    const icon = new Mesh(new CircleGeometry(iconRadius, 32), materialOf(context, form.isSmooth))
    onComplete(Object.assign(icon, { componentId, isHitbox: false }))
  }
  picture.onload = () => {
    context.drawImage(picture, 0, 0, 64, 64)
    finish()
  }
  picture.onerror = () => {
    if (picture.src === defaultIcon) finish()
    else picture.src = defaultIcon
  }
  picture.src = source || defaultIcon
}

/** The icon's picture is that of the icon with this id, as the server has it. */
function fetchComponentIcon(
  componentId: number,
  color: string,
  iconId: number | null | undefined,
  onComplete: (icon: Mesh & IconMarks) => void,
): void {
  const make = (file?: string) => makeComponentIcon(componentId, color, file && imageDataUrl(file), onComplete)
  if (iconId == null) make()
  else callServer(dataSources.componentTypeIcon.fileData.get, iconId, undefined).done(make, () => make())
}

/** What scripts find as `makeComponentIcon`. */
export const makeComponentIconForScripts = form.fetchesIcons ? fetchComponentIcon : makeComponentIcon

/** The ring by which an icon is hit. It has one colour for all. Calls back before it returns. */
export function makeComponentIconHitBox(
  componentId: number,
  _color: string,
  onComplete: (ring: LineSegments & IconMarks) => void,
): void {
  const edges = new EdgesGeometry(new CircleGeometry(iconRadius, 32))
  const ring = new LineSegments(edges, new LineBasicMaterial({ color: '#c4c4c4', opacity: 0.1 }))
  onComplete(Object.assign(ring, { componentId, isHitbox: true }))
}
