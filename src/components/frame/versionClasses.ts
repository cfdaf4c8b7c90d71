/**
 * What the framework's versions changed in its look. Every change that the page's version has reached is a class on the
 * root element, by which the styles know it.
 */
import { framework } from '../../core/framework.ts'

const milestones = {
  /** Content is one column, and a list scrolls by itself in it. */
  selfScrolling: '1.32',
  /** Content has no room of its own at its end. */
  flushContent: '1.35',
  /** Popups dim the page that they cover. */
  popupVeil: '1.35',
  /** And more so. */
  darkPopupVeil: '1.36',
  /** Headers have a fixed height, and a badge when they are filtered. */
  fixedHeader: '1.36',
  /** Headers lay out what they hold in a row. */
  headerRow: '2.5',
}

for (const [name, since] of Object.entries(milestones)) {
  document.documentElement.classList.toggle(name, framework.atLeast(since))
}
