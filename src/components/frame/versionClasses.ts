/**
 * Adds a class to the document's root element for each change of the look that the page's framework version has. The
 * style sheets use these classes to style each version.
 */
import { framework } from '../../core/framework.ts'

/** The class of each change, with the first framework version that has it. */
const firstVersions = {
  /** The page's content is one column, and a list in it scrolls by itself. */
  selfScrolling: '1.32',
  /** The page's content has no padding at its end. */
  flushContent: '1.35',
  /** Popups dim the page behind them. */
  popupVeil: '1.35',
  /** Popups dim the page behind them more strongly. */
  darkPopupVeil: '1.36',
  /** Headers have a fixed height, and a badge if the page is filtered. */
  fixedHeader: '1.36',
  /** Headers place their title and buttons in a row. */
  headerRow: '2.5',
}

export function setVersionClasses(): void {
  for (const [className, firstVersion] of Object.entries(firstVersions)) {
    document.documentElement.classList.toggle(className, framework.atLeast(firstVersion))
  }
}

setVersionClasses()
