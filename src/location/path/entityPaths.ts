/**
 * The components that show breadcrumbs in page headers, one for each kind of entity, such as a person. All of them fill
 * the same strip, which `locationPath` sets up.
 */
import { dataSources } from '../../catalogue/dataSources.ts'
import type { ComponentInfo, Organisation, Person } from '../../catalogue/records.ts'
import { fetchContent, fetchList } from '../../catalogue/serverCalls.ts'
import { registerComponent } from '../../core/component.ts'
import type { Result } from '../../core/deferred.ts'
import { sameId } from '../../core/ids.ts'
import { buildComponentName, buildPersonName } from '../../core/names.ts'
import { locationBehaviour } from '../locationBehaviour.ts'
import { locationPath, rowOf, setPathRetry, startPathLoad } from './locationPath.ts'
import { locationPathItem, type PathItem, showPath } from './locationPathItem.ts'
import { updateNodePath } from './nodePath.ts'

/** Registers a component that fills a strip of breadcrumbs. Its method `update` shows a new path. */
function registerPathComponent<Args extends unknown[]>(
  name: string,
  update: (breadcrumbStrip: HTMLElement, ...args: Args) => void,
) {
  const commands = {
    init: (breadcrumbStrip: HTMLElement) => locationPath(breadcrumbStrip, 'init'),
    update,
    destroy: (breadcrumbStrip: HTMLElement) => locationPath(breadcrumbStrip, 'destroy'),
  }
  const noQueries = {}
  // `init` above also sets up `locationPath` on the same element. With the default `once`, this component would flag
  // the element as initialised, and `locationPath` would then do nothing. `locationPath` itself makes sure that it is
  // set up only once.
  return registerComponent(name, commands, noQueries, { runInit: 'always' })
}

interface EntityRequest<Content> {
  /** The id of the entity at the end of the path. */
  entityId: number
  send(): Result<Content>
  createPathItems(content: Content): PathItem[]
  /**
   * Whether breadcrumbs that are also part of the new path are kept. Otherwise, all breadcrumbs are created again, with
   * their current labels.
   */
  keepsLeadingItems?: boolean
}

/**
 * Requests an entity and shows its path. If the request fails, the path is emptied, so that the header doesn't name the
 * previous entity. A path that already shows the requested entity remains.
 */
function loadEntityPath<Content>(strip: HTMLElement, request: EntityRequest<Content>): void {
  const { entityId, createPathItems, keepsLeadingItems = false } = request
  const load = startPathLoad(strip)
  const response = request.send()
  response.done(content => {
    if (!load.isOutdated) showPath(strip, createPathItems(content), { keepsLeadingItems })
  })
  response.fail(() => {
    const isAlreadyShown = sameId(shownEntityId(strip), entityId)
    if (load.isOutdated || isAlreadyShown) return
    showPath(strip, [])
    setPathRetry(strip, () => loadEntityPath(strip, request))
  })
}

/** Returns the id of the entity at the end of the shown path. */
function shownEntityId(strip: HTMLElement): number | undefined {
  const entity = locationPathItem(rowOf(strip)?.lastElementChild, 'getEntity')
  return entity?.organisationId ?? entity?.personId ?? entity?.componentId
}

export const nodePath = registerPathComponent('nodePath', updateNodePath)

export const organisationPath = registerPathComponent('organisationPath', (strip, organisationId?: number | null) => {
  if (!organisationId) return
  const createPathItem = ({ id, name }: Organisation): PathItem => ({
    icon: 'organisation',
    label: name,
    entity: { organisationId: id },
  })
  loadEntityPath(strip, {
    entityId: organisationId,
    send: () => fetchList(dataSources.organisation.ascendants.get, organisationId, { includeSelf: true }),
    createPathItems: ascendants => ascendants.map(createPathItem).reverse(),
    keepsLeadingItems: true,
  })
})

export const personPath = registerPathComponent('personPath', (strip, personId?: number | null) => {
  if (!personId) return
  loadEntityPath(strip, {
    entityId: personId,
    send: () => fetchContent(dataSources.person.get, personId, undefined),
    createPathItems: (person: Person) => [
      { icon: 'person', label: buildPersonName(person), entity: { personId: person.id } },
    ],
  })
})

export const componentPath = registerPathComponent('componentPath', (strip, componentId?: number | null) => {
  if (!componentId || !locationBehaviour().hasComponentPath) return
  loadEntityPath(strip, {
    entityId: componentId,
    send: () => fetchContent(dataSources.component.info.get, componentId, undefined),
    createPathItems: (info: ComponentInfo) => [
      { icon: 'component', label: buildComponentName(info), entity: { componentId: info.id } },
    ],
  })
})
