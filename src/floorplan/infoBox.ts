/**
 * The panel beside or over the picture of a floor. Its parent has the class `infoBoxOpen` while the panel is open. The
 * parent's styles then divide the space between the panel and the picture.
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

const getContent = (box: Element) => childWithClass(box, 'content')
const isOpen = (box: Element) => box.parentElement?.classList.contains('infoBoxOpen') ?? false

function open(box: Element): void {
  const parent = box.parentElement
  if (!parent) return
  parent.classList.add('infoBoxOpen')
  raise(parent, 'infoBoxOpened')
}

function close(box: Element): void {
  const parent = box.parentElement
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
    clearContent: box => emptyElement(getContent(box)),
  },
  { isOpen, getContent },
)
