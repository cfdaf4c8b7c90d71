/** What the pages of a person, an organisation and a component have in common. */
import './detailPage.css'
import type { Organisation } from '../../catalogue/records.ts'
import { asPlainText, createOrganisationDescription } from '../../components/lists/factories.ts'
import { gridViewItem } from '../../components/lists/gridViewItem.ts'
import { labeledText, type TextValue } from '../../components/lists/texts.ts'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import type { Result } from '../../core/deferred.ts'
import { sameId } from '../../core/ids.ts'
import { buildOrganisationName } from '../../core/names.ts'
import { type Block, type BlockContent, type Blocks, setUpBlocks } from './blocks.ts'
import { openDestination, valueOrUnset } from './rows.ts'

/** Registers a page that shows one entity, such as a person, in several blocks. */
export function registerDetailPage(
  name: string,
  beforeOpening: (page: HTMLElement, id: number) => void,
  blocks: Block<number>[],
) {
  const { startLifetime, stateOf } = componentState<Blocks<number>>(name)
  return registerComponent(
    name,
    {
      init(page) {
        startLifetime(page, () => setUpBlocks(page, blocks))
      },
      /** Shows an entity. If the page already shows it, only what couldn't be loaded is requested again. */
      open(page, id: number) {
        const pageBlocks = stateOf(page)
        if (sameId(pageBlocks.subject, id)) return pageBlocks.retryFailedLoads()
        beforeOpening(page, id)
        pageBlocks.showSubject(id)
      },
    },
    {},
    { setUp: 'oncePerComponent' },
  )
}

interface GeneralBlock<Entity> {
  elementId: string
  fetch(id: number): Result<Entity>
  /** The functions that read the entity's fields, by the ids of the elements in which they are shown. */
  fields: Record<string, (entity: Entity) => TextValue>
  organisation?: OrganisationField
}

/**
 * The field for the entity's organisation. The markup contains two items for it, and one of them is shown: `…ItemSet`
 * is a link to the organisation, and `…ItemUnset` says that there is none.
 */
interface OrganisationField {
  /** The common beginning of the ids of all elements that belong to the field. */
  idPrefix: string
  fetch(entityId: number): Result<Organisation | undefined>
  unsetText(): string
}

/**
 * Describes the first block of a detail page, which shows the entity's own fields. Their elements are in the markup.
 */
export function generalBlock<Entity>({ elementId, fetch, fields, organisation }: GeneralBlock<Entity>): Block<number> {
  return {
    elementId,
    hasItemsInMarkup: true,
    startsOpen: true,
    load(id, content) {
      for (const fieldId of Object.keys(fields)) setField(fieldId, undefined)
      if (organisation) hideOrganisation(organisation)
      content.showWhenLoaded(fetch(id), entity => {
        for (const [fieldId, readField] of Object.entries(fields)) setField(fieldId, valueOrUnset(readField(entity)))
        if (organisation) loadOrganisation(id, organisation, content)
      })
    },
  }
}

function loadOrganisation(entityId: number, field: OrganisationField, content: BlockContent): void {
  const show = content.ifCurrent((organisation?: Organisation) => showOrganisation(field, organisation))
  const retry = () => loadOrganisation(entityId, field, content)
  field.fetch(entityId).done(show, () => content.showFailure(retry))
}

const byId = (id: string) => document.getElementById(id)

function setField(fieldId: string, value: TextValue): void {
  labeledText(byId(fieldId), 'setValue', asPlainText(value))
}

function hideOrganisation({ idPrefix }: OrganisationField): void {
  setField(`${idPrefix}Set`, undefined)
  labeledText(byId(`${idPrefix}Set`), 'setSecondaryValue', undefined)
  gridViewItem(byId(`${idPrefix}ItemSet`), 'hide')
  gridViewItem(byId(`${idPrefix}ItemUnset`), 'hide')
}

function showOrganisation({ idPrefix, unsetText }: OrganisationField, organisation: Organisation | undefined): void {
  if (!organisation) {
    setField(`${idPrefix}Unset`, unsetText())
    gridViewItem(byId(`${idPrefix}ItemUnset`), 'show')
    return
  }
  const item = byId(`${idPrefix}ItemSet`)!
  setField(`${idPrefix}Set`, buildOrganisationName(organisation))
  labeledText(byId(`${idPrefix}Set`), 'setSecondaryValue', createOrganisationDescription(organisation))
  item.onclick = () => openDestination(item, { type: 'organisation', id: organisation.id })
  gridViewItem(item, 'show')
}
