/** What the pages of a person, an organisation and a component have in common. */
import './detailPage.css'
import type { Organisation } from '../../catalogue/records.ts'
import { expectContent } from '../../catalogue/responseContent.ts'
import { asPlainText, createOrganisationDescription } from '../../components/lists/factories.ts'
import { gridViewItem } from '../../components/lists/gridViewItem.ts'
import { labeledText, type TextValue } from '../../components/lists/texts.ts'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { sameId } from '../../core/ids.ts'
import { buildOrganisationName } from '../../core/names.ts'
import { type Ask, type Block, type Blocks, setUpBlocks } from './blocks.ts'
import { checkUnset, leadTo } from './rows.ts'

/** Registers a page that shows one entity. Opening the one that is already shown only asks for what could not be read. */
export function registerDetailPage(
  name: string,
  beforeOpening: (page: HTMLElement, id: number) => void,
  blocks: Block<number>[],
) {
  const { startLife, stateOf } = componentState<Blocks<number>>(name)
  return registerComponent(
    name,
    {
      init(page) {
        startLife(page, () => setUpBlocks(page, blocks))
      },
      open(page, id: number) {
        const pageBlocks = stateOf(page)
        if (sameId(pageBlocks.subject, id)) return pageBlocks.readMissing()
        beforeOpening(page, id)
        pageBlocks.turnTo(id)
      },
    },
    {},
    { setUp: 'onceEach' },
  )
}

interface General<Entity> {
  element: string
  get: Ask<number, Entity>
  /** What stands in each labeled text of the markup, by its id. */
  fields: Record<string, (entity: Entity) => TextValue>
  organisation?: OrganisationField
}

/**
 * An organisation that the entity may have. The markup holds two items for it, of which one is shown: "…ItemSet" leads
 * to the organisation, "…ItemUnset" says that there is none.
 */
interface OrganisationField {
  name: string
  get: Ask<number, Organisation | undefined>
  unset(): string
}

/** The block of the entity's own fields, which stand in the markup. */
export function generalBlock<Entity>({ element, get, fields, organisation }: General<Entity>): Block<number> {
  return {
    element,
    hasFixedItems: true,
    startsOpen: true,
    fill(id, { awaited, fail, end }) {
      for (const field of Object.keys(fields)) setField(field, undefined)
      if (organisation) hideOrganisation(organisation)
      const askOrganisation = () =>
        organisation?.get(
          id,
          undefined,
          awaited(found => showOrganisation(organisation, found)),
          { onAnyError: () => fail(askOrganisation) },
        )
      const show = awaited((entity: Entity) => {
        for (const [field, read] of Object.entries(fields)) setField(field, checkUnset(read(entity)))
        askOrganisation()
      })
      const events = { onAnyError: () => fail(), onComplete: end }
      get(id, undefined, expectContent(show, events), events)
    },
  }
}

const byId = (id: string) => document.getElementById(id)

function setField(id: string, value: TextValue): void {
  labeledText(byId(id), 'setValue', asPlainText(value))
}

function hideOrganisation({ name }: OrganisationField): void {
  setField(`${name}Set`, undefined)
  labeledText(byId(`${name}Set`), 'setSecondaryValue', undefined)
  gridViewItem(byId(`${name}ItemSet`), 'hide')
  gridViewItem(byId(`${name}ItemUnset`), 'hide')
}

function showOrganisation({ name, unset }: OrganisationField, organisation: Organisation | undefined): void {
  if (!organisation) {
    setField(`${name}Unset`, unset())
    gridViewItem(byId(`${name}ItemUnset`), 'show')
    return
  }
  const item = byId(`${name}ItemSet`)!
  setField(`${name}Set`, buildOrganisationName(organisation))
  labeledText(byId(`${name}Set`), 'setSecondaryValue', createOrganisationDescription(organisation))
  item.onclick = () => leadTo({ type: 'organisation', id: organisation.id })(item)
  gridViewItem(item, 'show')
}
