/**
 * One form for all that changed over the framework's versions: the oldest form is a record, and each later version lays
 * a step over it. Code asks the record, never the number:
 *
 *     const form = (framework: Framework) => formAt<SwitchForm>({ '1.35': { yesNo: 'shownWord' }, '2.3': { yesNo: 'trueFalse' } }, framework)
 */
import type { Framework } from './framework.ts'

/** The steps by the version that each begins with, the oldest first. The first one holds before its version too. */
export type FormByVersion<Form extends object> = Readonly<Record<string, Partial<Form>>>

export function formAt<Form extends object>(steps: FormByVersion<Form>, framework: Framework): Form {
  const [oldest, ...later] = Object.entries(steps)
  const reached = later.filter(([version]) => framework.atLeast(version))
  return Object.assign({}, oldest?.[1], ...reached.map(([, step]) => step))
}
