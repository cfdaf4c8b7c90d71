/** Labels the furniture on the drawing with its desk number and the people who sit there. */
import { dataSources } from '../../catalogue/dataSources.ts'
import type { ComponentInfo, Person, Point } from '../../catalogue/records.ts'
import { expectList, validRecords } from '../../catalogue/responseContent.ts'
import { buildPersonName } from '../../core/names.ts'
import { findById, newSvgElement } from './drawing.ts'
import type { DrawingTexts } from './drawingTexts.ts'
import { getPathCenterOfGravity } from './polygon.ts'
import { findShape } from './selection.ts'
import { getMatrixToDrawingGroup } from './transforms.ts'

/** A floor can need thousands of requests. If all were sent at once, the user's next request would wait for them. */
const maxParallelRequests = 4

/**
 * Requests the people who sit at each component, and adds its label when the response arrives. Calls `onFailure` for
 * each component whose request should be repeated. A component that the server doesn't know (400, 404) gets no label.
 * Stops when `signal` is aborted, or when the server refuses the user.
 */
export function addDeskLabels(
  components: readonly ComponentInfo[],
  texts: DrawingTexts,
  signal: AbortSignal,
  onFailure: (component: ComponentInfo) => void,
): void {
  let pendingComponents = [...components]

  function cancelPendingRequests() {
    pendingComponents = []
  }

  function labelNextComponent() {
    const component = pendingComponents.shift()
    if (!component || signal.aborted) return
    const showLabel = (persons: Person[]) => {
      if (!signal.aborted) addLabel(component, createLabelLines(component, persons), texts)
    }
    const reportFailure = () => {
      if (!signal.aborted) onFailure(component)
    }
    const events = {
      onUnauthorized: cancelPendingRequests,
      onForbidden: cancelPendingRequests,
      onError: reportFailure,
      onComplete: labelNextComponent,
    }
    dataSources.component.persons.get(component.id, undefined, expectList(showLabel, reportFailure), events)
  }

  for (let request = 0; request < maxParallelRequests; request++) labelNextComponent()
}

function createLabelLines(component: ComponentInfo, persons: Person[]): string[] {
  const names = persons.map(buildPersonName)
  const deskNumber = findDeskNumber(component)
  return deskNumber ? [deskNumber, ...names] : names
}

function findDeskNumber({ attributes }: ComponentInfo): string | undefined {
  const deskNumbers = validRecords(attributes)
    .filter(({ name }) => name === 'Workstation-ID')
    // Some servers send numbers instead of strings.
    .map(({ value }) => String(value ?? '').trim())
  return deskNumbers.findLast(Boolean)
}

/** The font size of the labels in units of the drawing. It is 0.1 points, and a point has 4 / 3 units. */
const labelHeight = 0.4 / 3

/** Adds the label right after the component's shape, so that the label is drawn over the shape. */
function addLabel({ id, typeId }: ComponentInfo, lines: readonly string[], texts: DrawingTexts): void {
  const shape = findShape('component', id)
  const shapeTransform = shape?.getAttribute('transform')
  const symbolCenter = findSymbolCenter(typeId)
  if (lines.length === 0 || !shapeTransform || !symbolCenter) return
  // Labels must have this position, in which x is negated and y isn't. The reason isn't known.
  const labelOffset = { x: -symbolCenter.x, y: symbolCenter.y }
  const transform = `${shapeTransform.replaceAll(',', ' ')} translate(${labelOffset.x} ${labelOffset.y})`
  const label = createLabel(id, lines, transform)
  shape!.after(label)
  texts.add({
    element: label,
    position: symbolCenter,
    height: labelHeight,
    matrixToDrawingGroup: getMatrixToDrawingGroup(shape!),
  })
}

/**
 * Returns the centre of the symbol with which all components of a type are drawn, in the symbol's own coordinates. The
 * first element of the symbol is its outline.
 */
function findSymbolCenter(componentTypeId: ComponentInfo['typeId']): Point | undefined {
  const outline = findById(`syctol${componentTypeId}`)?.firstElementChild
  const pathData = outline?.getAttribute('d')
  return pathData ? getPathCenterOfGravity(pathData) : undefined
}

function createLabel(componentId: number, lines: readonly string[], transform: string): SVGTextElement {
  const label = newSvgElement('text', {
    id: `scolT${componentId}`,
    class: 'ownLabel',
    x: 0,
    y: 0,
    fill: 'black',
    stroke: 'none',
    style: 'font-weight:normal;font-size:0.1pt;text-anchor:middle',
    transform,
  })
  label.append(...lines.map(createLine))
  return label
}

function createLine(text: string, index: number): SVGTSpanElement {
  const line = newSvgElement('tspan', { x: 0, dy: index === 0 ? 0 : '0.1pt' })
  line.textContent = text
  return line
}
