/** The breadcrumbs of the page headers. Each is a way to fill the strip that its header has set up. */
import { askContent, askList } from '../../catalogue/ask.ts'
import { dataSources } from '../../catalogue/dataSources.ts'
import type { ComponentInfo, Organisation, Person } from '../../catalogue/records.ts'
import { registerComponent } from '../../core/component.ts'
import type { Result } from '../../core/deferred.ts'
import { sameId } from '../../core/ids.ts'
import { buildComponentName, buildPersonName } from '../../core/names.ts'
import { options } from '../options.ts'
import { failPathLoad, locationPath, rowOf, startPathLoad } from './locationPath.ts'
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

/** Looks up an entity, and shows its path. No other entity's name stays over the opening page after a failure. */
function lookUp<Answer>(
  strip: HTMLElement,
  id: number,
  askEntity: () => Result<Answer>,
  pathOf: (answer: Answer) => PathItem[],
  options?: { keepLeading: boolean },
): void {
  const isNewest = startPathLoad(strip)
  const show = (answer: Answer) => {
    if (isNewest()) showPath(strip, pathOf(answer), options)
  }
  askEntity().done(show, () => {
    if (!isNewest() || sameId(shownId(strip), id)) return
    showPath(strip, [])
    failPathLoad(strip, () => lookUp(strip, id, askEntity, pathOf, options))
  })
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
  const askAscendants = () => askList(dataSources.organisation.ascendants.get, organisationId, { includeSelf: true })
  lookUp(strip, organisationId, askAscendants, pathOf, { keepLeading: true })
})

export const personPath = registerPath('personPath', (strip, personId?: number | null) => {
  if (!personId) return
  const pathOf = (person: Person): PathItem[] => [
    { icon: 'person', label: buildPersonName(person), entity: { personId: person.id } },
  ]
  lookUp(strip, personId, () => askContent(dataSources.person.get, personId, undefined), pathOf)
})

export const componentPath = registerPath('componentPath', (strip, componentId?: number | null) => {
  if (!componentId || !options.hasComponentPath) return
  const pathOf = (info: ComponentInfo): PathItem[] => [
    { icon: 'component', label: buildComponentName(info), entity: { componentId: info.id } },
  ]
  lookUp(strip, componentId, () => askContent(dataSources.component.info.get, componentId, undefined), pathOf)
})
