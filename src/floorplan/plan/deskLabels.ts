/** Labels the furniture on the drawing with its desk number and the people who sit there. */
import { dataSources } from '../../catalogue/dataSources.ts'
import type { ComponentInfo, Person } from '../../catalogue/records.ts'
import { expectList, validRecords } from '../../catalogue/responseContent.ts'
import { buildPersonName } from '../../core/names.ts'
import { findById, newSvgElement } from './drawing.ts'
import type { LegibleTexts } from './legibleTexts.ts'
import { getPathCenterOfGravity } from './polygon.ts'
import { matrixToDrawingGroup } from './transforms.ts'

/** With more requests at once, the user's next request would have to wait for thousands of others. */
const maxParallelRequests = 4

/**
 * Requests the people of each component, and adds its label when the response arrives. Calls `onFailure` for each
 * component whose people couldn't be loaded. Stops when `signal` is aborted, or when the server refuses the user.
 */
export function addDeskLabels(
  components: readonly ComponentInfo[],
  texts: LegibleTexts,
  signal: AbortSignal,
  onFailure: (component: ComponentInfo) => void,
): void {
  const pendingComponents = [...components]
  let isUserRefused = false

  function labelNextComponent() {
    const component = pendingComponents.shift()
    if (!component || signal.aborted || isUserRefused) return
    const onPersons = (persons: Person[]) => {
      if (!signal.aborted) addLabel(component, createLabelLines(component, persons), texts)
    }
    const onError = () => {
      if (!signal.aborted) onFailure(component)
    }
    const events = {
      onUnauthorized: stopRequests,
      onForbidden: stopRequests,
      onError,
      onComplete: labelNextComponent,
    }
    dataSources.component.persons.get(component.id, undefined, expectList(onPersons, events), events)
  }

  function stopRequests() {
    isUserRefused = true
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

/** The height of 0.1 points in units of the drawing. */
const labelHeight = 0.4 / 3

/** Adds the label right after the component's symbol, so that it is drawn over the symbol. */
function addLabel({ id, typeId }: ComponentInfo, lines: readonly string[], texts: LegibleTexts): void {
  const symbol = findById(`scol${id}`)
  const symbolTransform = symbol?.getAttribute('transform')
  const outline = findById(`syctol${typeId}`)?.firstElementChild?.getAttribute('d')
  const center = outline && getPathCenterOfGravity(outline)
  if (lines.length === 0 || !symbolTransform || !center) return
  const label = newSvgElement('text', {
    id: `scolT${id}`,
    class: 'ownLabel',
    x: 0,
    y: 0,
    fill: 'black',
    stroke: 'none',
    style: 'font-weight:normal;font-size:0.1pt;text-anchor:middle',
    // Servers rely on these signs: x is negated, but y isn't.
    transform: `${symbolTransform.replaceAll(',', ' ')} translate(${-center.x} ${center.y})`,
  })
  label.append(...lines.map(createLine))
  symbol!.after(label)
  texts.add(label, center, labelHeight, matrixToDrawingGroup(symbol!))
}

function createLine(text: string, index: number): SVGTSpanElement {
  const line = newSvgElement('tspan', { x: 0, dy: index === 0 ? 0 : '0.1pt' })
  line.textContent = text
  return line
}
