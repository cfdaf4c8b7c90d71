/**
 * Describes how something behaves in the different framework versions. A version form is a record with one field for
 * each behaviour. Its oldest state is complete, and later versions override some fields:
 *
 *     const switchForm = () =>
 *       formAt<SwitchForm>({ '1.35': { size: 20, hasLabel: false }, '2.3': { hasLabel: true } }, framework)
 *
 *     if (switchForm().hasLabel) …
 */
import type { Framework } from './framework.ts'

/**
 * The fields that change in each framework version, the oldest version first. The first entry has all fields, and also
 * applies in versions before it.
 */
export type FormByVersion<Form extends object> = Readonly<Record<string, Partial<Form>>>

/** Returns the first entry of `formByVersion` with the changes of all later versions that the framework has reached. */
export function formAt<Form extends object>(formByVersion: FormByVersion<Form>, framework: Framework): Form {
  const [oldestEntry, ...laterEntries] = Object.entries(formByVersion)
  const form = { ...oldestEntry?.[1] }
  for (const [version, changedFields] of laterEntries) {
    if (framework.atLeast(version)) Object.assign(form, changedFields)
  }
  return form as Form
}
