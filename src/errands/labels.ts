/**
 * Translates the labels of fields, and marks those of required fields. All labels are HTML and not plain text, because
 * the server can send labels with markup, and the mark is an HTML element.
 */

import { getScriptedLabelValue } from '../components/frame/loadPageContainer.ts'
import { format } from '../core/format/text.ts'
import { locale } from '../core/locale.ts'
import { errandsBehaviour } from './errandsBehaviour.ts'

/** Returns a label from the server in the user's language. Some servers send a label such as "2024" as a number. */
export function translateLabel(label: string | number | null | undefined): string {
  const text = String(label ?? '')
  return errandsBehaviour().hasTranslatedLabels ? (getScriptedLabelValue(text) ?? '') : text
}

/** Adds the mark of a required field to a translated label. */
export function withRequiredMark(label: string, isRequired: boolean | null | undefined): string {
  if (isRequired !== true) return label
  const { requiredTextShort } = locale.msgMobileCommon.errand
  return format(requiredTextShort, label, '<span class="requiredClass">', '</span>')
}
