/**
 * One record as a framed block of bars, side by side: a small picture, a strip in the colour of its status, what the
 * caller puts there, and an action between two badges.
 */
import './card.css'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { framework } from '../../core/framework.ts'
import { locale } from '../../core/locale.ts'
import { addClasses, div, factoryFor, type Options } from '../elements.ts'
import { makePressable } from '../pressable.ts'
import { appendUntilLifeEnds } from './appendUntilLifeEnds.ts'
import { newTableLayout, tableLayout } from './tableLayout.ts'

export type CardOptions = Options<{
  /** Any other text than these makes a strip without a colour. */
  status: 'warning' | 'error' | 'success' | 'info' | (string & {})
  type: 'info' | 'option' | 'link'
  /** The address of a picture, since framework 2.5. */
  thumbnail: string
  topBadgeText: string
  topBadgeTextStyleClass: string
  bottomBadgeText: string
  bottomBadgeTextStyleClass: string
  /** With null there is no action icon. */
  actionButtonPosition: 'top' | 'center' | 'bottom' | null
  onActionButtonClick(event: MouseEvent): void
  onClick(event: MouseEvent): void
  styleClass: string
}>

const statusClasses: Record<string, string> = {
  warning: 'hasWarning',
  error: 'hasError',
  success: 'hasSuccess',
  info: 'hasInfo',
}
const typeClasses: Record<string, string> = { link: 'isLink', option: 'isOption' }

/** A picture and a mark for what is unread took the place of the highlight. */
const highlights = () => !framework.atLeast('2.5')

const { startLife } = componentState<void>('card')

export const card = registerComponent(
  'card',
  {
    init(element, options: CardOptions = {}) {
      const { status = '', type = 'info', styleClass, onClick } = options
      element.setAttribute('data-role', 'card')
      addClasses(element, styleClass)
      if (Object.hasOwn(statusClasses, status)) element.classList.add('hasStatus', statusClasses[status]!)
      addClasses(element, typeClasses[type])
      startLife(element, life => {
        const bars = newTableLayout(null, { styleClass: 'fixed' })
        appendUntilLifeEnds(element, life, ...(highlights() ? [] : [div('marker')]), bars)
        fillBars(element, bars, options)
        if (!onClick) return
        element.addEventListener('click', onClick, { signal: life })
        // Not the card itself: a button can't hold another one.
        makePressable(card(element, 'getContentBar')!)
      })
    },
    toggleHighlight: element => void element.classList.toggle('highlighted'),
  },
  {
    getContentBar: element => element.querySelector<HTMLElement>('.contentBar'),
    /** Null where there is nothing to do and no badge. */
    getActionBar: element => element.querySelector<HTMLElement>('.actionBar'),
  },
  {
    setUp: 'always',
    takesNull: ['actionButtonPosition'],
    destroy: false,
    lacks: () => (highlights() ? [] : ['toggleHighlight']),
  },
)

export const newCard = factoryFor<CardOptions>(card)

function fillBars(element: HTMLElement, bars: HTMLElement, options: CardOptions): void {
  const { status, type = 'info', thumbnail, topBadgeText, bottomBadgeText } = options
  let column = 0
  const addBar = (styleClass: string, content?: HTMLElement) =>
    tableLayout(bars, 'at', 0, column++, { styleClass, content })

  if (thumbnail && !highlights()) {
    element.classList.add('hasThumbnail')
    const picture = document.createElement('img')
    picture.src = thumbnail
    picture.alt = ''
    addBar('thumbnailBar', picture)
  }
  if (status) addBar('statusBar')
  addBar('contentBar')
  if (type !== 'info' || topBadgeText || bottomBadgeText) {
    element.classList.add('hasActionBar')
    addBar('actionBar', newActions(options))
  }
}

/** The action takes the place of the badge in its row. */
function newActions(options: CardOptions): HTMLElement {
  const { topBadgeText, topBadgeTextStyleClass, bottomBadgeText, bottomBadgeTextStyleClass } = options
  const { type, actionButtonPosition = 'center', onActionButtonClick } = options
  const contents = {
    top: newBadge(topBadgeText, topBadgeTextStyleClass),
    center: undefined,
    bottom: newBadge(bottomBadgeText, bottomBadgeTextStyleClass),
  }
  const rows = newTableLayout(null, { styleClass: 'fixed' })
  Object.entries(contents).forEach(([position, badge], row) => {
    const isAction = position === actionButtonPosition
    tableLayout(rows, 'at', row, 0, isAction ? { styleClass: 'icon' } : { content: badge })
  })
  const icon = rows.querySelector<HTMLElement>('.icon')
  if (icon && onActionButtonClick) {
    makePressable(icon)
    const { open, more } = locale.msgMobileCommon.screenReader
    icon.ariaLabel = type === 'link' ? open : more
    icon.addEventListener('click', onActionButtonClick)
  }
  return rows
}

function newBadge(text: string | undefined, styleClass: string | undefined): HTMLElement | undefined {
  if (!text) return undefined
  const badge = div('badge', text)
  addClasses(badge, styleClass)
  return badge
}
