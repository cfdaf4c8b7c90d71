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

/** For each version that changes something, the changed fields. The oldest comes first, and also applies before it. */
export type FormByVersion<Form extends object> = Readonly<Record<string, Partial<Form>>>

/** Returns the form of the given framework version. */
export function formAt<Form extends object>(formByVersion: FormByVersion<Form>, framework: Framework): Form {
  const [oldest, ...laterVersions] = Object.entries(formByVersion)
  const reached = laterVersions.filter(([version]) => framework.atLeast(version))
  return Object.assign({}, oldest?.[1], ...reached.map(([, changedFields]) => changedFields))
}
