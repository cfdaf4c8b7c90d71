/** The breadcrumbs of the page headers. Each is a way to fill the strip that its header has set up. */
import { dataSources } from '../../catalogue/dataSources.ts'
import type { Organisation } from '../../catalogue/records.ts'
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

/** Shows one entity once its look-up has ended. After a failure no other entity's name stays over the opening page. */
function startEntity(strip: HTMLElement, id: number) {
  const isNewest = startPathLoad(strip)
  return {
    show(path: PathItem[], options?: { keepLeading: boolean }) {
      if (isNewest()) showPath(strip, path, options)
    },
    events: {
      onAnyError() {
        if (isNewest() && !sameId(shownId(strip), id)) showPath(strip, [])
      },
    },
  }
}

function shownId(strip: HTMLElement): number | undefined {
  const entity = locationPathItem(rowOf(strip)?.lastElementChild, 'getEntity')
  return entity?.organisationId ?? entity?.personId ?? entity?.componentId
}

export const nodePath = registerPath('nodePath', updateNodePath)

export const organisationPath = registerPath('organisationPath', (strip, organisationId?: number | null) => {
  if (!organisationId) return
  const { show, events } = startEntity(strip, organisationId)
  const itemOf = ({ id, name }: Organisation): PathItem => ({
    icon: 'organisation',
    label: name,
    entity: { organisationId: id },
  })
  const onSuccess = (ascendants: Organisation[]) => show(ascendants.map(itemOf).reverse(), { keepLeading: true })
  dataSources.organisation.ascendants.get(organisationId, { includeSelf: true }, onSuccess, events)
})

export const personPath = registerPath('personPath', (strip, personId?: number | null) => {
  if (!personId) return
  const { show, events } = startEntity(strip, personId)
  dataSources.person.get(
    personId,
    undefined,
    person => show([{ icon: 'person', label: buildPersonName(person), entity: { personId: person.id } }]),
    events,
  )
})

export const componentPath = registerPath('componentPath', (strip, componentId?: number | null) => {
  if (!componentId || !options.hasComponentPath) return
  const { show, events } = startEntity(strip, componentId)
  dataSources.component.info.get(
    componentId,
    undefined,
    info => show([{ icon: 'component', label: buildComponentName(info), entity: { componentId: info.id } }]),
    events,
  )
})
