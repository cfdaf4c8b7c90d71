/** Adds the names of rooms to the drawing, for servers whose drawings don't contain them. */
import type { FloorWorkspaceInfo, Point } from '../../catalogue/records.ts'
import { findById, newSvgElement } from './drawing.ts'
import type { State } from './floorplanState.ts'
import { availableWidthAt, findNamePosition } from './namePosition.ts'
import { findShape } from './selection.ts'
import { getMatrixToDrawingGroup } from './transforms.ts'

/** The font size of the names in units of the drawing. It is 0.3 points, and a point has 4 / 3 units. */
const nameHeight = 0.4
/** The width of each letter. The drawing uses a typeface in which all letters have the same width. */
const letterWidth = 0.6 * nameHeight

/** Adds a room's name, unless the drawing already contains it. A name that is wider than the room is drawn smaller. */
export function addRoomName({ id, name }: FloorWorkspaceInfo, { texts, panZoom }: State): void {
  const outline = findShape('workspace', id)
  const hasName = findById(`wsT${id}`) !== null
  if (!outline || hasName) return
  const pathData = outline.getAttribute('d') ?? ''
  const position = findNamePosition(pathData)
  if (!position) return
  // Some servers send names such as 101 as numbers.
  const text = String(name ?? '')
  const fullWidth = letterWidth * text.length
  const scale = Math.min(availableWidthAt(position, pathData) / fullWidth, 1)
  const matrixToDrawingGroup = getMatrixToDrawingGroup(outline)
  const element = createNameElement(id, text, position)
  const transform = createTransform(outline, position, scale, panZoom.isMirrored(matrixToDrawingGroup))
  if (transform) element.setAttribute('transform', transform)
  outline.after(element)
  texts.add({ element, position, height: nameHeight * scale, matrixToDrawingGroup, isRoomName: true })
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
 * Returns the transform for a name: first the room's own transform, then a scaling around the name's position. In a
 * mirrored drawing, the name is mirrored again, so that it can be read.
 */
function createTransform(outline: Element, { x, y }: Point, scale: number, isMirrored: boolean): string {
  const roomTransform = outline.getAttribute('transform') ?? ''
  const verticalScale = isMirrored ? -scale : scale
  if (!roomTransform && verticalScale === 1) return ''
  const shift = `translate(${x * (1 - scale)} ${y * (1 - verticalScale)})`
  return `${roomTransform} ${shift} scale(${scale} ${verticalScale})`.trim()
}
