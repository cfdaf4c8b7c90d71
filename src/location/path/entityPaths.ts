/**
 * The breadcrumb components of the page headers, one for each kind of entity. They all fill a strip that `locationPath`
 * sets up.
 */

import { dataSources } from '../../catalogue/dataSources.ts'
import type { ComponentInfo, Organisation, Person } from '../../catalogue/records.ts'
import { fetchContent, fetchList } from '../../catalogue/serverCalls.ts'
import { registerComponent } from '../../core/component.ts'
import type { Result } from '../../core/deferred.ts'
import { sameId } from '../../core/ids.ts'
import { buildComponentName, buildPersonName } from '../../core/names.ts'
import { locationForm } from '../locationForm.ts'
import { locationPath, rowOf, setPathRetry, startPathLoad } from './locationPath.ts'
import { locationPathItem, type PathItem, showPath } from './locationPathItem.ts'
import { updateNodePath } from './nodePath.ts'

function registerPath<Args extends unknown[]>(name: string, update: (strip: HTMLElement, ...args: Args) => void) {
  return registerComponent(
    name,
    { init: strip => locationPath(strip), update, destroy: strip => locationPath(strip, 'destroy') },
    {},
    // `locationPath` itself skips a strip that is already set up, also if that was done through another of these
    // components.
    { setUp: 'always' },
  )
}

/**
 * Requests an entity and shows its path. If the request fails, the path is emptied, so that the header doesn't name the
 * previous entity. A path that already shows the requested entity remains.
 */
function loadEntityPath<Content>(
  strip: HTMLElement,
  id: number,
  request: () => Result<Content>,
  toPath: (content: Content) => PathItem[],
  options?: { keepLeading: boolean },
): void {
  const isNewest = startPathLoad(strip)
  const show = (content: Content) => {
    if (isNewest()) showPath(strip, toPath(content), options)
  }
  request().done(show, () => {
    if (!isNewest() || sameId(shownEntityId(strip), id)) return
    showPath(strip, [])
    setPathRetry(strip, () => loadEntityPath(strip, id, request, toPath, options))
  })
}

function shownEntityId(strip: HTMLElement): number | undefined {
  const entity = locationPathItem(rowOf(strip)?.lastElementChild, 'getEntity')
  return entity?.organisationId ?? entity?.personId ?? entity?.componentId
}

export const nodePath = registerPath('nodePath', updateNodePath)

export const organisationPath = registerPath('organisationPath', (strip, organisationId?: number | null) => {
  if (!organisationId) return
  const toPathItem = ({ id, name }: Organisation): PathItem => ({
    icon: 'organisation',
    label: name,
    entity: { organisationId: id },
  })
  const toPath = (ascendants: Organisation[]) => ascendants.map(toPathItem).reverse()
  const request = () => fetchList(dataSources.organisation.ascendants.get, organisationId, { includeSelf: true })
  loadEntityPath(strip, organisationId, request, toPath, { keepLeading: true })
})

export const personPath = registerPath('personPath', (strip, personId?: number | null) => {
  if (!personId) return
  const toPath = (person: Person): PathItem[] => [
    { icon: 'person', label: buildPersonName(person), entity: { personId: person.id } },
  ]
  loadEntityPath(strip, personId, () => fetchContent(dataSources.person.get, personId, undefined), toPath)
})

export const componentPath = registerPath('componentPath', (strip, componentId?: number | null) => {
  if (!componentId || !locationForm().hasComponentPath) return
  const toPath = (info: ComponentInfo): PathItem[] => [
    { icon: 'component', label: buildComponentName(info), entity: { componentId: info.id } },
  ]
  loadEntityPath(strip, componentId, () => fetchContent(dataSources.component.info.get, componentId, undefined), toPath)
})
