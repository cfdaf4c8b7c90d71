/**
 * A panel beside or over the picture of a floor. Whether it is open is a class of its parent, whose styles share the
 * room between the two.
 */
import './infoBox.css'
import { childWithClass, div, emptyElement } from '../components/elements.ts'
import { registerComponent } from '../core/component.ts'
import { raise } from '../core/events.ts'

declare module '../core/events.ts' {
  interface Events {
    infoBoxOpened: null
    infoBoxClosed: null
  }
}

const content = (box: Element) => childWithClass(box, 'content')
const isOpen = (box: Element) => box.parentElement?.classList.contains('infoBoxOpen') ?? false

function open({ parentElement: parent }: Element): void {
  if (!parent) return
  parent.classList.add('infoBoxOpen')
  raise(parent, 'infoBoxOpened')
}

function close({ parentElement: parent }: Element): void {
  if (!parent) return
  parent.classList.remove('infoBoxOpen')
  raise(parent, 'infoBoxClosed')
}

export const infoBox = registerComponent(
  'infoBox',
  {
    init(box) {
      box.classList.add('infoBox')
      box.append(div('content'))
    },
    open,
    close,
    toggleOpen(box) {
      if (isOpen(box)) close(box)
      else open(box)
    },
    clearContent: box => emptyElement(content(box)),
  },
  { isOpen, getContent: content },
)
