/** The labels of an errand's fields. They are markup: the server's may hold some, and the mark of a required field does. */
import { getScriptedLabelValue } from '../components/frame/loadPageContainer.ts'
import { format } from '../core/format/text.ts'
import { locale } from '../core/locale.ts'
import { errandsForm } from './errandsForm.ts'

/** The user's language of a label, since the framework knows of labels in several. One like "2024" may come as a number. */
export function inLanguage(label: string | number | null | undefined): string {
  const text = String(label ?? '')
  return errandsForm().labelsByLanguage ? (getScriptedLabelValue(text) ?? '') : text
}

export function applyRequiredOnLabel(label: string, isShort: boolean, isRequired: boolean | null | undefined): string {
  if (isRequired !== true) return inLanguage(label)
  const { requiredTextShort, requiredTextLong } = locale.msgMobileCommon.errand
  return format(isShort ? requiredTextShort : requiredTextLong, label, '<span class="requiredClass">', '</span>')
}
