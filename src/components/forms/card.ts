/**
 * A card that shows one record. It has up to four bars, side by side: a thumbnail, a strip in the colour of the status,
 * the caller's content, and an action icon with a badge above and below it.
 */
import './card.css'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { framework } from '../../core/framework.ts'
import { locale } from '../../core/locale.ts'
import { behaviourAt } from '../../core/versions.ts'
import { addClasses, div, factoryFor, type Options } from '../elements.ts'
import { makePressable } from '../pressable.ts'
import { appendUntilAborted } from './appendUntilAborted.ts'
import { newTableLayout, tableLayout } from './tableLayout.ts'

export type CardOptions = Options<{
  /** The status of the record. A strip beside the content shows it as a colour. Unknown statuses have no colour. */
  status: 'warning' | 'error' | 'success' | 'info' | (string & {})
  type: 'info' | 'option' | 'link'
  /** The URL of the thumbnail. Ignored before framework 2.5. */
  thumbnail: string
  topBadgeText: string
  topBadgeTextStyleClass: string
  bottomBadgeText: string
  bottomBadgeTextStyleClass: string
  /** The position of the action icon: in the centre by default. With null, the card has no action icon. */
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

interface CardBehaviour {
  canBeHighlighted: boolean
  supportsThumbnail: boolean
  /** Whether the card has an element for a coloured corner, which is visible while the card has the class `unread`. */
  supportsUnreadMarker: boolean
}

const cardBehaviour = () =>
  behaviourAt<CardBehaviour>(
    {
      '1.36': { canBeHighlighted: true, supportsThumbnail: false, supportsUnreadMarker: false },
      '2.5': { canBeHighlighted: false, supportsThumbnail: true, supportsUnreadMarker: true },
    },
    framework,
  )

const { initState } = componentState<void>('card')

export const card = registerComponent(
  'card',
  {
    init(element, options: CardOptions = {}) {
      const { status = '', type = 'info', styleClass, onClick } = options
      element.setAttribute('data-role', 'card')
      addClasses(element, styleClass)
      if (Object.hasOwn(statusClasses, status)) element.classList.add('hasStatus', statusClasses[status]!)
      addClasses(element, typeClasses[type])
      initState(element, signal => {
        if (cardBehaviour().supportsUnreadMarker) appendUntilAborted(element, signal, div('marker'))
        const table = newTableLayout(null, { styleClass: 'fixed' })
        appendUntilAborted(element, signal, table)
        addBars(element, table, options)
        if (onClick) makeClickable(element, onClick, signal)
      })
    },
    toggleHighlight: element => void element.classList.toggle('highlighted'),
  },
  {
    getContentBar: element => element.querySelector<HTMLElement>('.contentBar'),
    /** Returns the bar with the action icon and the badges, or null if the card has no such bar. */
    getActionBar: element => element.querySelector<HTMLElement>('.actionBar'),
  },
  {
    runInit: 'always',
    nullableOptions: ['actionButtonPosition'],
    destroy: false,
    missingMethods: () => (cardBehaviour().canBeHighlighted ? [] : ['toggleHighlight']),
  },
)

export const newCard = factoryFor<CardOptions>(card)

function makeClickable(element: HTMLElement, onClick: (event: MouseEvent) => void, signal: AbortSignal): void {
  element.addEventListener('click', onClick, { signal })
  // The card itself isn't a button for screen readers: it contains the action button, and buttons can't be nested.
  const contentBar = card(element, 'getContentBar')!
  makePressable(contentBar)
}

/**
 * Adds the cells of the card's table, which are called bars: the thumbnail, the coloured strip for the status, the
 * content and the action icon.
 */
function addBars(element: HTMLElement, table: HTMLElement, options: CardOptions): void {
  const { status, type = 'info', thumbnail, topBadgeText, bottomBadgeText } = options
  let columnCount = 0
  const addBar = (styleClass: string, content?: HTMLElement) => {
    tableLayout(table, 'at', 0, columnCount, { styleClass, content })
    columnCount++
  }

  if (thumbnail && cardBehaviour().supportsThumbnail) {
    element.classList.add('hasThumbnail')
    addBar('thumbnailBar', newThumbnail(thumbnail))
  }
  if (status) addBar('statusBar')
  addBar('contentBar')
  const hasActionBar = type !== 'info' || topBadgeText || bottomBadgeText
  if (hasActionBar) {
    element.classList.add('hasActionBar')
    addBar('actionBar', newActionColumn(options))
  }
}

function newThumbnail(url: string): HTMLElement {
  const picture = document.createElement('img')
  picture.src = url
  picture.alt = ''
  return picture
}

/**
 * Creates a column with the top badge, the action icon and the bottom badge. If the icon is at the top or bottom, it
 * replaces the badge there.
 */
function newActionColumn(options: CardOptions): HTMLElement {
  const { topBadgeText, topBadgeTextStyleClass, bottomBadgeText, bottomBadgeTextStyleClass } = options
  const { actionButtonPosition = 'center' } = options
  const rows = [
    { position: 'top', badge: newBadge(topBadgeText, topBadgeTextStyleClass) },
    { position: 'center', badge: undefined },
    { position: 'bottom', badge: newBadge(bottomBadgeText, bottomBadgeTextStyleClass) },
  ]
  const table = newTableLayout(null, { styleClass: 'fixed' })
  rows.forEach(({ position, badge }, rowIndex) => {
    if (position === actionButtonPosition) addActionIcon(table, rowIndex, options)
    else tableLayout(table, 'at', rowIndex, 0, { content: badge })
  })
  return table
}

function addActionIcon(table: HTMLElement, rowIndex: number, { type, onActionButtonClick }: CardOptions): void {
  tableLayout(table, 'at', rowIndex, 0, { styleClass: 'icon' })
  if (!onActionButtonClick) return
  const { open, more } = locale.msgMobileCommon.screenReader
  const icon = table.querySelector<HTMLElement>('.icon')!
  makePressable(icon)
  icon.ariaLabel = type === 'link' ? open : more
  icon.addEventListener('click', onActionButtonClick)
}

function newBadge(text: string | undefined, styleClass: string | undefined): HTMLElement | undefined {
  if (!text) return undefined
  const badge = div('badge', text)
  addClasses(badge, styleClass)
  return badge
}
