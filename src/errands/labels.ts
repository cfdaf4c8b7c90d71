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

/** A label that is in the user's language already, with the mark of a required field. */
export function withRequiredMark(label: string, isRequired: boolean | null | undefined): string {
  const { requiredTextShort } = locale.msgMobileCommon.errand
  return isRequired === true ? format(requiredTextShort, label, '<span class="requiredClass">', '</span>') : label
}
