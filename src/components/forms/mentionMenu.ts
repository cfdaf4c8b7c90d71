/**
 * A menu of users that opens when the user types "@" and the beginning of a name in a text field. Selecting a user
 * inserts the full name and raises `mention` on the text field, which keeps the focus all the time.
 */
import './mentionMenu.css'
import { avatarOf } from '../../core/avatars.ts'
import { raise } from '../../core/events.ts'
import { type CommentTag, usersWithNames } from '../../core/mentions.ts'
import { generateElementId } from '../../core/siblings.ts'
import { div } from '../elements.ts'

export interface MentionableUser extends CommentTag {
  /** The text that is inserted after the "@". It must be the full name, by which mentions are found in comments. */
  value: string
}

declare module '../../core/events.ts' {
  interface Events {
    mention: { user: MentionableUser }
  }
}

export interface MentionMenu {
  /** Enables the menu for a text field, until `signal` is aborted. Several text fields can use the same menu. */
  attach(field: HTMLTextAreaElement, signal?: AbortSignal): void
}

export interface MentionMenuOptions {
  /** Returns the element in which the menu opens. By default, the menu opens right after the text field. */
  container?(): Element | null
}

const maxSuggestions = 50
const keysThatMoveCaret = ['ArrowLeft', 'ArrowRight', 'Home', 'End', 'PageUp', 'PageDown']

/** The mention that the user is typing, while the menu is open. */
interface OpenMention {
  field: HTMLTextAreaElement
  /** The position of the "@" in the text. */
  start: number
  /** The end of the mention in the text, where the caret is. */
  end: number
  /** The index of the active option in the menu. */
  activeIndex: number
  /** Aborted when the menu closes. */
  menuLifetime: AbortController
}

export function newMentionMenu(users: readonly MentionableUser[], options: MentionMenuOptions = {}): MentionMenu {
  const usersByOption = new Map<HTMLElement, MentionableUser>()
  const menu = newMenuElement({ onSelect: insertMention, onClose: closeMenu })
  let openMention: OpenMention | null = null

  /** Opens the menu if the caret follows a mention that can be completed, and closes it otherwise. */
  function updateMenu(field: HTMLTextAreaElement): void {
    const textBeforeCaret = field.value.slice(0, field.selectionStart)
    const mentionStart = textBeforeCaret.lastIndexOf('@')
    const typedName = textBeforeCaret.slice(mentionStart + 1)
    // Names contain spaces, so a space doesn't end the mention. It ends when no user matches the text any more.
    const matchingUsers = mentionStart < 0 ? [] : findUsers(users, typedName)
    if (matchingUsers.length === 0) {
      closeMenu()
      return
    }
    if (openMention?.field !== field) openMenu(field)
    openMention!.start = mentionStart
    openMention!.end = field.selectionStart
    showSuggestions(matchingUsers.slice(0, maxSuggestions))
    placeMenu(menu, field)
  }

  function showSuggestions(suggestedUsers: MentionableUser[]): void {
    usersByOption.clear()
    for (const user of suggestedUsers) usersByOption.set(newOption(user), user)
    menu.replaceChildren(...usersByOption.keys())
    activateOption(0)
  }

  function openMenu(field: HTMLTextAreaElement): void {
    closeMenu()
    const menuLifetime = new AbortController()
    openMention = { field, start: 0, end: 0, activeIndex: 0, menuLifetime }
    const container = options.container?.()
    if (container) container.append(menu)
    else field.after(menu)
    // iPhones before iOS 17 don't support popovers: there, the menu is a normal element above the page.
    menu.showPopover?.()
    field.setAttribute('aria-controls', menu.id)
    const updatePlace = () => placeMenu(menu, field)
    const { signal } = menuLifetime
    window.addEventListener('scroll', updatePlace, { capture: true, passive: true, signal })
    window.visualViewport?.addEventListener('resize', updatePlace, { signal })
  }

  function closeMenu(): void {
    if (!openMention) return
    const { field, menuLifetime } = openMention
    menuLifetime.abort()
    field.removeAttribute('aria-controls')
    field.removeAttribute('aria-activedescendant')
    openMention = null
    menu.remove()
  }

  /** Activates the option at the index. The index wraps around: -1 is the last option. */
  function activateOption(index: number): void {
    const menuOptions = [...usersByOption.keys()]
    const activeIndex = (index + menuOptions.length) % menuOptions.length
    const activeOption = menuOptions[activeIndex]!
    for (const option of menuOptions) option.setAttribute('aria-selected', String(option === activeOption))
    activeOption.scrollIntoView({ block: 'nearest' })
    openMention!.activeIndex = activeIndex
    openMention!.field.setAttribute('aria-activedescendant', activeOption.id)
  }

  function insertMention(option: HTMLElement): void {
    const user = usersByOption.get(option)!
    const { field, start, end } = openMention!
    closeMenu()
    field.setRangeText(`@${user.value}`, start, end, 'end')
    raise(field, 'mention', { user })
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (!openMention || event.isComposing) return
    const { activeIndex } = openMention
    const insertActiveUser = () => insertMention([...usersByOption.keys()][activeIndex]!)
    const actions: Record<string, () => void> = {
      ArrowDown: () => activateOption(activeIndex + 1),
      ArrowUp: () => activateOption(activeIndex - 1),
      Enter: insertActiveUser,
      Tab: insertActiveUser,
      Escape: closeMenu,
    }
    const action = actions[event.key]
    if (action) {
      event.preventDefault()
      // If the event reached a popup around the field, Escape would also close that popup.
      event.stopPropagation()
      action()
    } else if (keysThatMoveCaret.includes(event.key)) closeMenu()
  }

  return {
    attach(field, signal) {
      const listenerOptions = signal && { signal }
      field.addEventListener('input', () => updateMenu(field), listenerOptions)
      field.addEventListener('keydown', onKeyDown, listenerOptions)
      field.addEventListener('pointerdown', closeMenu, listenerOptions)
      field.addEventListener('blur', closeMenu, listenerOptions)
      signal?.addEventListener('abort', () => {
        if (openMention?.field === field) closeMenu()
      })
    },
  }
}

/** Returns the users with a first or last name that begins with the text. The text may contain several names. */
function findUsers(users: readonly MentionableUser[], text: string): MentionableUser[] {
  // The space before the text ensures that it only matches the beginning of a name.
  const searchText = ` ${text.toLowerCase()}`
  return usersWithNames(users).filter(({ fullName }) => ` ${fullName.toLowerCase()}`.includes(searchText))
}

interface MenuCallbacks {
  onSelect(option: HTMLElement): void
  /** Called when the browser closes the menu, for example with the phone's back button. */
  onClose(): void
}

function newMenuElement({ onSelect, onClose }: MenuCallbacks): HTMLElement {
  const menu = div('mentionMenu')
  menu.id = generateElementId('mentionMenu__')
  menu.setAttribute('role', 'listbox')
  menu.popover = 'manual'
  // Without this, a press on the menu would take the focus from the text field, and close a phone's keyboard.
  menu.addEventListener('pointerdown', event => event.preventDefault())
  menu.addEventListener('mousedown', event => event.preventDefault())
  menu.addEventListener('click', ({ target }) => {
    const option = (target as Element).closest<HTMLElement>('[role="option"]')
    if (option) onSelect(option)
  })
  menu.addEventListener('beforetoggle', ({ newState }) => {
    if (newState === 'closed') onClose()
  })
  return menu
}

function newOption({ fullName }: MentionableUser): HTMLElement {
  const picture = document.createElement('img')
  picture.src = avatarOf(fullName)
  picture.alt = ''
  const option = div('', picture, fullName)
  option.id = generateElementId('mention__')
  option.setAttribute('role', 'option')
  return option
}

/** Places the menu below the text field, or above it if there is too little space below. */
function placeMenu(menu: HTMLElement, field: HTMLElement): void {
  const fieldEdges = field.getBoundingClientRect()
  // The old height limit is removed, so that the next line measures the menu's full height.
  Object.assign(menu.style, { left: `${fieldEdges.left}px`, width: `${fieldEdges.width}px`, maxHeight: '' })
  const { top, height } = chooseVerticalPosition(menu.offsetHeight, fieldEdges)
  Object.assign(menu.style, { top: `${top}px`, maxHeight: `${height}px` })
}

/**
 * Returns the position and height of a menu that needs `fullHeight` to show all its options. If there is little space
 * above and below the field, the menu gets up to a third of the viewport's height, and covers a part of the field.
 */
function chooseVerticalPosition(fullHeight: number, field: DOMRect): { top: number; height: number } {
  const viewportTop = window.visualViewport?.offsetTop ?? 0
  const viewportHeight = window.visualViewport?.height ?? window.innerHeight
  const viewportBottom = viewportTop + viewportHeight
  const spaceAbove = field.top - viewportTop
  const spaceBelow = viewportBottom - field.bottom
  const maxHeight = Math.max(spaceAbove, spaceBelow, viewportHeight / 3)
  const height = Math.min(fullHeight, maxHeight)

  const fitsBelow = spaceBelow >= height
  const opensBelow = fitsBelow || spaceBelow >= spaceAbove
  if (opensBelow) return { top: Math.min(field.bottom, viewportBottom - height), height }
  return { top: Math.max(viewportTop, field.top - height), height }
}
