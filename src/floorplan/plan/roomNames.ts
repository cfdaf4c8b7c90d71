/** Adds the names of rooms to the drawing, for servers whose drawings don't contain them. */
import type { FloorWorkspaceInfo, Point } from '../../catalogue/records.ts'
import { findById, newSvgElement } from './drawing.ts'
import type { LegibleTexts } from './legibleTexts.ts'
import { availableWidthAt, findNamePosition } from './namePosition.ts'
import { matrixToDrawingGroup } from './transforms.ts'

/** The height of 0.3 points in units of the drawing. */
const nameHeight = 0.4
/** The width of each letter. The drawing uses a typeface in which all letters have the same width. */
const letterWidth = 0.6 * nameHeight

/**
 * Adds a room's name, unless the drawing already contains it. `isMirrored` tells whether a matrix to the coordinates of
 * the drawing's group results in mirrored texts.
 */
export function addRoomName(
  { id, name }: FloorWorkspaceInfo,
  texts: LegibleTexts,
  isMirrored: (matrix: DOMMatrix) => boolean,
): void {
  const outline = findById(`wsF${id}`)
  const hasName = findById(`wsT${id}`) !== null
  const pathData = outline?.getAttribute('d') ?? ''
  const position = findNamePosition(pathData)
  if (!outline || hasName || !position) return
  const text = name ?? ''
  const scale = Math.min(availableWidthAt(position, pathData) / (letterWidth * text.length), 1)
  const matrix = matrixToDrawingGroup(outline)
  const element = createNameElement(id, text, position)
  const transform = createTransform(outline, position, scale, isMirrored(matrix))
  if (transform) element.setAttribute('transform', transform)
  outline.after(element)
  texts.add(element, position, nameHeight * scale, matrix, true)
}

function createNameElement(workspaceId: number, text: string, position: Point): SVGTextElement {
  const element = newSvgElement('text', {
    id: `wsT${workspaceId}`,
    class: 'ownName',
    ...position,
    fill: 'black',
    stroke: 'none',
    style: 'font-weight:normal;font-size:0.3pt;text-anchor:middle',
  })
  element.textContent = text
  return element
}

/**
 * Returns the transform of the room, followed by a scaling around the name's position. In a mirrored drawing, the name
 * is mirrored again, so that it can be read.
 */
function createTransform(outline: Element, { x, y }: Point, scale: number, isMirrored: boolean): string {
  const roomTransform = outline.getAttribute('transform') ?? ''
  const verticalScale = isMirrored ? -scale : scale
  if (!roomTransform && verticalScale === 1) return ''
  const shift = `translate(${x * (1 - scale)} ${y * (1 - verticalScale)})`
  return `${roomTransform} ${shift} scale(${scale} ${verticalScale})`.trim()
}
