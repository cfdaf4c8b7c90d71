/**
 * Adds classes to the document's root element, so that the style sheets can give each framework version its own look.
 * Each class stands for one change of the look.
 */
import { framework } from '../../core/framework.ts'

/** For each class, the framework version in which the look changed. Later versions also get the class. */
const firstVersions = {
  /** The page's content is a single column. Lists in it scroll, and not the whole content. */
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
