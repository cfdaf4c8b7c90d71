/** The breadcrumbs of the page headers. Each is a way to fill the strip that its header has set up. */
import { dataSources } from '../../catalogue/dataSources.ts'
import type { ComponentInfo, Organisation, Person } from '../../catalogue/records.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { registerComponent } from '../../core/component.ts'
import { sameId } from '../../core/ids.ts'
import { buildComponentName, buildPersonName } from '../../core/names.ts'
import { options } from '../options.ts'
import { locationPath, rowOf, startPathLoad } from './locationPath.ts'
import { locationPathItem, type PathItem, showPath } from './locationPathItem.ts'
import { updateNodePath } from './nodePath.ts'

function registerPath<Args extends unknown[]>(name: string, update: (strip: HTMLElement, ...args: Args) => void) {
  return registerComponent(
    name,
    { init: strip => locationPath(strip), update, destroy: strip => locationPath(strip, 'destroy') },
    {},
    // The strip itself knows whether it was set up, whichever of these names it was set up by.
    { setUp: 'always' },
  )
}

/**
 * The callbacks of an entity's look-up, which show its path. No other entity's name stays over the opening page after a
 * failure, nor where the server answers without content, because it knows nothing of the entity.
 */
function showing<Answer>(
  strip: HTMLElement,
  id: number,
  pathOf: (answer: Answer) => PathItem[],
  options?: { keepLeading: boolean },
): [onSuccess: (answer?: Answer) => void, events: RequestEvents] {
  const isNewest = startPathLoad(strip)
  const onSuccess = (answer?: Answer) => {
    if (isNewest()) showPath(strip, answer ? pathOf(answer) : [], options)
  }
  const onAnyError = () => {
    if (isNewest() && !sameId(shownId(strip), id)) showPath(strip, [])
  }
  return [onSuccess, { onAnyError }]
}

function shownId(strip: HTMLElement): number | undefined {
  const entity = locationPathItem(rowOf(strip)?.lastElementChild, 'getEntity')
  return entity?.organisationId ?? entity?.personId ?? entity?.componentId
}

export const nodePath = registerPath('nodePath', updateNodePath)

export const organisationPath = registerPath('organisationPath', (strip, organisationId?: number | null) => {
  if (!organisationId) return
  const itemOf = ({ id, name }: Organisation): PathItem => ({
    icon: 'organisation',
    label: name,
    entity: { organisationId: id },
  })
  const pathOf = (ascendants: Organisation[]) => ascendants.map(itemOf).reverse()
  const callbacks = showing(strip, organisationId, pathOf, { keepLeading: true })
  dataSources.organisation.ascendants.get(organisationId, { includeSelf: true }, ...callbacks)
})

export const personPath = registerPath('personPath', (strip, personId?: number | null) => {
  if (!personId) return
  const pathOf = (person: Person): PathItem[] => [
    { icon: 'person', label: buildPersonName(person), entity: { personId: person.id } },
  ]
  dataSources.person.get(personId, undefined, ...showing(strip, personId, pathOf))
})

export const componentPath = registerPath('componentPath', (strip, componentId?: number | null) => {
  if (!componentId || !options.hasComponentPath) return
  const pathOf = (info: ComponentInfo): PathItem[] => [
    { icon: 'component', label: buildComponentName(info), entity: { componentId: info.id } },
  ]
  dataSources.component.info.get(componentId, undefined, ...showing(strip, componentId, pathOf))
})
