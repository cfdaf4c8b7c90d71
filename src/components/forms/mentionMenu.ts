/**
 * A menu of users that opens when the user types "@" and a name in a text field, and inserts the selected name. The
 * text field keeps the focus all the time, and raises `mention` when a user is selected.
 */
import './mentionMenu.css'
import { avatarOf } from '../../core/avatars.ts'
import { raise } from '../../core/events.ts'
import { type CommentTag, usersWithNames } from '../../core/mentions.ts'
import { generateElementId } from '../../core/siblings.ts'
import { div } from '../elements.ts'

export interface MentionableUser extends CommentTag {
  /** The text that is inserted after the "@": the full name, because comments find their mentions by it. */
  value: string
}

declare module '../../core/events.ts' {
  interface Events {
    mention: { user: MentionableUser }
  }
}

export interface MentionMenu {
  /** Adds the menu to a text field until the lifetime ends. Several fields can use the same menu. */
  attach(field: HTMLTextAreaElement, signal?: AbortSignal): void
}

export interface MentionMenuOptions {
  /** Returns the element to which the menu is added: by default, the text field's parent. */
  container?(): Element | null
}

const maxSuggestions = 50
const keysThatMoveCaret = ['ArrowLeft', 'ArrowRight', 'Home', 'End', 'PageUp', 'PageDown']

/** The mention that the user is typing, while the menu is open. */
interface OpenMention {
  field: HTMLTextAreaElement
  /** The position of the "@" in the text. */
  start: number
  /** The position of the caret. */
  end: number
  /** The index of the active option in the menu. */
  activeIndex: number
  whileOpen: AbortController
}

export function newMentionMenu(users: readonly MentionableUser[], options: MentionMenuOptions = {}): MentionMenu {
  const userOfOption = new Map<HTMLElement, MentionableUser>()
  const menu = newMenuElement({ onSelect: insertMention, onClose: close })
  let openMention: OpenMention | null = null

  function updateSuggestions(field: HTMLTextAreaElement): void {
    const end = field.selectionStart
    const textBeforeCaret = field.value.slice(0, end)
    const start = textBeforeCaret.lastIndexOf('@')
    // Names contain spaces, so a mention only ends where no user matches it any more.
    const matchingUsers = start < 0 ? [] : findUsers(users, textBeforeCaret.slice(start + 1))
    if (matchingUsers.length === 0) {
      close()
      return
    }
    if (openMention?.field !== field) open(field)
    Object.assign(openMention!, { start, end })
    userOfOption.clear()
    for (const user of matchingUsers.slice(0, maxSuggestions)) userOfOption.set(newOption(user), user)
    menu.replaceChildren(...userOfOption.keys())
    activateOption(0)
    placeMenu(menu, field)
  }

  function open(field: HTMLTextAreaElement): void {
    close()
    const whileOpen = new AbortController()
    openMention = { field, start: 0, end: 0, activeIndex: 0, whileOpen }
    const container = options.container?.()
    if (container) container.append(menu)
    else field.after(menu)
    // iPhones before iOS 17 don't support popovers: there, the menu is a normal element above the page.
    menu.showPopover?.()
    field.setAttribute('aria-controls', menu.id)
    const updatePlace = () => placeMenu(menu, field)
    const { signal } = whileOpen
    window.addEventListener('scroll', updatePlace, { capture: true, passive: true, signal })
    window.visualViewport?.addEventListener('resize', updatePlace, { signal })
  }

  function close(): void {
    if (!openMention) return
    const { field, whileOpen } = openMention
    whileOpen.abort()
    field.removeAttribute('aria-controls')
    field.removeAttribute('aria-activedescendant')
    openMention = null
    menu.remove()
  }

  /**
   * Activates the option at the index. Before the first option comes the last one, and after the last one the first.
   */
  function activateOption(index: number): void {
    const menuOptions = [...userOfOption.keys()]
    const activeIndex = (index + menuOptions.length) % menuOptions.length
    const activeOption = menuOptions[activeIndex]!
    for (const option of menuOptions) option.setAttribute('aria-selected', String(option === activeOption))
    activeOption.scrollIntoView({ block: 'nearest' })
    openMention!.activeIndex = activeIndex
    openMention!.field.setAttribute('aria-activedescendant', activeOption.id)
  }

  function insertMention(option: HTMLElement): void {
    const user = userOfOption.get(option)!
    const { field, start, end } = openMention!
    close()
    field.setRangeText(`@${user.value}`, start, end, 'end')
    raise(field, 'mention', { user })
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (!openMention || event.isComposing) return
    const { activeIndex } = openMention
    const insertActiveUser = () => insertMention([...userOfOption.keys()][activeIndex]!)
    const actions: Record<string, () => void> = {
      ArrowDown: () => activateOption(activeIndex + 1),
      ArrowUp: () => activateOption(activeIndex - 1),
      Enter: insertActiveUser,
      Tab: insertActiveUser,
      Escape: close,
    }
    const action = actions[event.key]
    if (action) {
      event.preventDefault()
      // Otherwise, Escape would also close a popup around the field.
      event.stopPropagation()
      action()
    } else if (keysThatMoveCaret.includes(event.key)) close()
  }

  return {
    attach(field, signal) {
      const listenerOptions = signal && { signal }
      field.addEventListener('input', () => updateSuggestions(field), listenerOptions)
      field.addEventListener('keydown', onKeyDown, listenerOptions)
      field.addEventListener('pointerdown', close, listenerOptions)
      field.addEventListener('blur', close, listenerOptions)
      signal?.addEventListener('abort', () => {
        if (openMention?.field === field) close()
      })
    },
  }
}

/** Returns the users who have a first or last name that begins with the text. The text may contain several names. */
function findUsers(users: readonly MentionableUser[], text: string): MentionableUser[] {
  // With a space before both, the text only matches at the beginning of a name.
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

/**
 * Places the menu above or below the text field, where there is more space. If there is little space on both sides, the
 * menu gets a third of the viewport's height, and covers a part of the field.
 */
function placeMenu(menu: HTMLElement, field: HTMLElement): void {
  const { left, width, top: fieldTop, bottom: fieldBottom } = field.getBoundingClientRect()
  const viewportTop = window.visualViewport?.offsetTop ?? 0
  const viewportHeight = window.visualViewport?.height ?? window.innerHeight
  const viewportBottom = viewportTop + viewportHeight
  const spaceAbove = fieldTop - viewportTop
  const spaceBelow = viewportBottom - fieldBottom
  Object.assign(menu.style, { left: `${left}px`, width: `${width}px`, maxHeight: '' })

  const maxHeight = Math.max(spaceAbove, spaceBelow, viewportHeight / 3)
  const height = Math.min(menu.offsetHeight, maxHeight)
  const isBelow = spaceBelow >= Math.min(height, spaceAbove)
  const topIfAbove = Math.max(viewportTop, fieldTop - height)
  const topIfBelow = Math.min(fieldBottom, viewportBottom - height)
  Object.assign(menu.style, { top: `${isBelow ? topIfBelow : topIfAbove}px`, maxHeight: `${height}px` })
}
