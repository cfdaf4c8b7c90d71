/** Who sits where: on each piece of furniture its desk number and the people who have their place there. */
import { dataSources } from '../../catalogue/dataSources.ts'
import type { ComponentInfo, Person } from '../../catalogue/records.ts'
import { expectList, validRecords } from '../../catalogue/responseContent.ts'
import { buildPersonName } from '../../core/names.ts'
import { newSvgElement } from '../svgElement.ts'
import { getPathCenterOfGravity } from './centreOfGravity.ts'
import type { LegibleTexts } from './legibleTexts.ts'
import { matrixWithinGroup } from './matrices.ts'

/** At once, so that what the user asks for next doesn't wait behind thousands of them. */
const requestsAtOnce = 4

/**
 * Asks for the people of each component and writes its label when the answer comes, or tells that none came. Goes on until
 * the signal ends it, or the server refuses the user.
 */
export function addDeskLabels(
  components: readonly ComponentInfo[],
  texts: LegibleTexts,
  end: AbortSignal,
  onFailure: (component: ComponentInfo) => void,
): void {
  const waiting = components.values()
  let isRefused = false
  const next = () => {
    if (end.aborted || isRefused) return
    const { value: component, done } = waiting.next()
    if (done) return
    const write = (persons: Person[]) => {
      if (!end.aborted) addLabel(component, [deskNumber(component) ?? [], persons.map(buildPersonName)].flat(), texts)
    }
    const refuse = () => {
      isRefused = true
    }
    const onError = () => {
      if (!end.aborted) onFailure(component)
    }
    const events = { onUnauthorized: refuse, onForbidden: refuse, onError, onComplete: next }
    dataSources.component.persons.get(component.id, undefined, expectList(write, events), events)
  }
  for (let request = 0; request < requestsAtOnce; request++) next()
}

/** Some servers send it as a number, not as a text. */
function deskNumber({ attributes }: ComponentInfo): string | undefined {
  const numbers = validRecords(attributes)
    .filter(({ name }) => name === 'Workstation-ID')
    .map(({ value }) => String(value ?? '').trim())
  return numbers.findLast(Boolean)
}

/** 0.1 points, in the drawing's units. */
const labelHeight = 0.4 / 3

/** Over the component's symbol, which is filled while it is selected. */
function addLabel({ id, typeId }: ComponentInfo, lines: readonly string[], texts: LegibleTexts): void {
  const symbol = document.getElementById(`scol${id}`) as SVGGraphicsElement | null
  const place = symbol?.getAttribute('transform')
  const outline = document.getElementById(`syctol${typeId}`)?.firstElementChild?.getAttribute('d')
  const middle = outline && getPathCenterOfGravity(outline)
  if (lines.length === 0 || !place || !middle) return
  const label = newSvgElement('text', {
    id: `scolT${id}`,
    class: 'ownLabel',
    x: 0,
    y: 0,
    fill: 'black',
    stroke: 'none',
    style: 'font-weight:normal;font-size:0.1pt;text-anchor:middle',
    // Servers rely on the signs: x is taken back, y is not.
    transform: `${place.replaceAll(',', ' ')} translate(${-middle.x} ${middle.y})`,
  })
  lines.forEach((text, index) => {
    const line = newSvgElement('tspan', { x: 0, dy: index === 0 ? 0 : '0.1pt' })
    line.textContent = text
    label.append(line)
  })
  symbol!.after(label)
  texts.add(label, middle, labelHeight, matrixWithinGroup(symbol!))
}
