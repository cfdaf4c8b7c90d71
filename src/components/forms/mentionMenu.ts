/**
 * Offers users while somebody types "@" and a name, and puts the chosen one into the text. The field keeps the focus
 * all the while. Who was chosen is told by an event on the field.
 */
import './mentionMenu.css'
import { avatarOf } from '../../core/avatars.ts'
import { raise } from '../../core/events.ts'
import { type CommentTag, usersWithNames } from '../../core/mentions.ts'
import { generateElementId } from '../../core/siblings.ts'
import { div } from '../elements.ts'

export interface MentionableUser extends CommentTag {
  /** What stands behind the "@" once the user is chosen: the full name, or the mention counts for nobody. */
  value: string
}

declare module '../../core/events.ts' {
  interface Events {
    mention: { user: MentionableUser }
  }
}

export interface MentionMenu {
  /** Serves the field until its life ends. A menu can serve several. */
  attach(field: HTMLTextAreaElement, life?: AbortSignal): void
}

export interface MentionMenuOptions {
  /** The element that the list is put into: that of the field without one. */
  container?(): Element | null
}

/** More than these nobody looks through: another letter finds the user sooner. */
const mostOffered = 50
/** Keys that move the caret away from what was typed. */
const leavingKeys = ['ArrowLeft', 'ArrowRight', 'Home', 'End', 'PageUp', 'PageDown']

/**
 * Where in the text the mention begins that is being typed at its end, and whom it may mean. Names hold blanks, so the
 * users alone tell where one ends.
 */
function typedMention<User extends { fullName: string }>(text: string, users: readonly User[]) {
  const start = text.lastIndexOf('@')
  const typed = ` ${text.slice(start + 1).toLowerCase()}`
  const matching =
    start < 0 ? [] : usersWithNames(users).filter(({ fullName }) => ` ${fullName.toLowerCase()}`.includes(typed))
  return { start, matching }
}

interface Open {
  field: HTMLTextAreaElement
  /** The part of the text that the chosen user takes the place of. */
  start: number
  end: number
  active: number
  closing: AbortController
}

export function newMentionMenu(users: readonly MentionableUser[], options: MentionMenuOptions = {}): MentionMenu {
  const rows = new Map<HTMLElement, MentionableUser>()
  const list = div('mentionMenu')
  list.id = generateElementId('mentionMenu__')
  list.setAttribute('role', 'listbox')
  list.popover = 'manual'
  // A press takes the focus from the field otherwise, and a phone's keyboard goes with it.
  list.addEventListener('pointerdown', event => event.preventDefault())
  list.addEventListener('mousedown', event => event.preventDefault())
  list.addEventListener('click', ({ target }) => {
    const row = (target as Element).closest<HTMLElement>('[role="option"]')
    if (row) choose(row)
  })
  // The phone's back button closes it too.
  list.addEventListener('beforetoggle', ({ newState }) => {
    if (newState === 'closed') close()
  })
  let open: Open | null = null

  function offer(field: HTMLTextAreaElement): void {
    const end = field.selectionStart
    const { start, matching } = typedMention(field.value.slice(0, end), users)
    if (matching.length === 0) {
      close()
      return
    }
    if (open?.field !== field) show(field)
    Object.assign(open!, { start, end })
    rows.clear()
    for (const user of matching.slice(0, mostOffered)) rows.set(rowOf(user), user)
    list.replaceChildren(...rows.keys())
    activate(0)
    place(list, field)
  }

  function show(field: HTMLTextAreaElement): void {
    close()
    const closing = new AbortController()
    open = { field, start: 0, end: 0, active: 0, closing }
    const container = options.container?.()
    if (container) container.append(list)
    else field.after(list)
    // Before iOS 17, the page's own layers have to do.
    list.showPopover?.()
    field.setAttribute('aria-controls', list.id)
    const follow = () => place(list, field)
    window.addEventListener('scroll', follow, { capture: true, passive: true, signal: closing.signal })
    window.visualViewport?.addEventListener('resize', follow, { signal: closing.signal })
  }

  function close(): void {
    if (!open) return
    open.closing.abort()
    open.field.removeAttribute('aria-controls')
    open.field.removeAttribute('aria-activedescendant')
    open = null
    list.remove()
  }

  function activate(index: number): void {
    const all = [...rows.keys()]
    open!.active = (index + all.length) % all.length
    all.forEach((row, position) => {
      row.setAttribute('aria-selected', String(position === open!.active))
    })
    const active = all[open!.active]!
    active.scrollIntoView({ block: 'nearest' })
    open!.field.setAttribute('aria-activedescendant', active.id)
  }

  function choose(row: HTMLElement): void {
    const user = rows.get(row)!
    const { field, start, end } = open!
    close()
    field.setRangeText(`@${user.value}`, start, end, 'end')
    raise(field, 'mention', { user })
  }

  function press(event: KeyboardEvent): void {
    if (!open || event.isComposing) return
    const { active } = open
    const chooseActive = () => choose([...rows.keys()][active]!)
    const actions: Record<string, () => void> = {
      ArrowDown: () => activate(active + 1),
      ArrowUp: () => activate(active - 1),
      Enter: chooseActive,
      Tab: chooseActive,
      Escape: close,
    }
    const action = actions[event.key]
    if (action) {
      // Nor does a window around the field hear of it.
      event.preventDefault()
      event.stopPropagation()
      action()
    } else if (leavingKeys.includes(event.key)) close()
  }

  return {
    attach(field, life) {
      const listening = life && { signal: life }
      field.addEventListener('input', () => offer(field), listening)
      field.addEventListener('keydown', press, listening)
      field.addEventListener('pointerdown', close, listening)
      field.addEventListener('blur', close, listening)
      life?.addEventListener('abort', () => {
        if (open?.field === field) close()
      })
    },
  }
}

function rowOf({ fullName }: MentionableUser): HTMLElement {
  const picture = document.createElement('img')
  picture.src = avatarOf(fullName)
  picture.alt = ''
  const row = div('', picture, fullName)
  row.id = generateElementId('mention__')
  row.setAttribute('role', 'option')
  return row
}

/** Above or below the field, where there is more room: over a part of it where there is little. */
function place(list: HTMLElement, field: HTMLElement): void {
  const { left, width, top, bottom } = field.getBoundingClientRect()
  const viewTop = window.visualViewport?.offsetTop ?? 0
  const viewBottom = viewTop + (window.visualViewport?.height ?? window.innerHeight)
  const [above, below] = [top - viewTop, viewBottom - bottom]
  Object.assign(list.style, { left: `${left}px`, width: `${width}px`, maxHeight: '' })
  const height = Math.min(list.offsetHeight, Math.max(above, below, (viewBottom - viewTop) / 3))
  const start =
    below >= Math.min(height, above) ? Math.min(bottom, viewBottom - height) : Math.max(viewTop, top - height)
  Object.assign(list.style, { top: `${start}px`, maxHeight: `${height}px` })
}
