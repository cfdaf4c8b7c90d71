/** The common parts of the detail pages, which show a person, an organisation or a component. */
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

/**
 * Registers the component of a page that shows one entity, such as a person, in several blocks. `onBeforeOpening` is
 * called with the page and the entity's id before the page shows another entity.
 */
export function registerDetailPage(
  name: string,
  onBeforeOpening: (page: HTMLElement, id: number) => void,
  blockDescriptions: Block<number>[],
) {
  const { initState, stateOf } = componentState<Blocks<number>>(name)
  const commands = {
    init(page: HTMLElement) {
      initState(page, () => setUpBlocks(page, blockDescriptions))
    },
    /** Shows an entity. If the page already shows this entity, only failed requests are repeated. */
    open(page: HTMLElement, id: number) {
      const blocks = stateOf(page)
      if (sameId(blocks.subject, id)) {
        blocks.retryFailedLoads()
        return
      }
      onBeforeOpening(page, id)
      blocks.showSubject(id)
    },
  }
  const queries = {}
  return registerComponent(name, commands, queries, { runInit: 'oncePerComponent' })
}

interface GeneralBlockOptions<Entity> {
  elementId: string
  fetch(id: number): Result<Entity>
  /** The functions that return the values of the fields, by the ids of the elements that show these values. */
  fields: Record<string, (entity: Entity) => TextValue>
  organisationField?: OrganisationField
}

/**
 * The field that shows the entity's organisation. The markup contains two items for this field: `…ItemSet` is a link to
 * the organisation, and `…ItemUnset` is shown if there is no organisation.
 */
interface OrganisationField {
  /** The beginning of the ids of all elements of this field. */
  idPrefix: string
  fetch(entityId: number): Result<Organisation | undefined>
  unsetText(): string
}

/**
 * Creates the description of the first block of a detail page, with the header "General". The block shows the entity's
 * own fields, whose elements are in the markup.
 */
export function createGeneralBlock<Entity>(options: GeneralBlockOptions<Entity>): Block<number> {
  const { elementId, fetch: fetchEntity, fields, organisationField } = options

  function clearFields(): void {
    for (const fieldId of Object.keys(fields)) setField(fieldId, undefined)
  }

  function showFields(entity: Entity): void {
    for (const [fieldId, readValue] of Object.entries(fields)) setField(fieldId, valueOrUnset(readValue(entity)))
  }

  return {
    elementId,
    hasItemsInMarkup: true,
    startsOpen: true,
    load(id, content) {
      clearFields()
      if (organisationField) hideOrganisation(organisationField)
      content.showWhenLoaded(fetchEntity(id), entity => {
        showFields(entity)
        if (organisationField) loadOrganisation(id, organisationField, content)
      })
    },
  }
}

function loadOrganisation(entityId: number, field: OrganisationField, content: BlockContent): void {
  const onLoaded = content.ifCurrent((organisation?: Organisation) => showOrganisation(field, organisation))
  const retry = () => loadOrganisation(entityId, field, content)
  field.fetch(entityId).done(onLoaded, () => content.showFailure(retry))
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
  setField(`${idPrefix}Set`, buildOrganisationName(organisation))
  labeledText(byId(`${idPrefix}Set`), 'setSecondaryValue', createOrganisationDescription(organisation))
  const linkItem = byId(`${idPrefix}ItemSet`)!
  linkItem.onclick = () => openDestination(linkItem, { type: 'organisation', id: organisation.id })
  gridViewItem(linkItem, 'show')
}
