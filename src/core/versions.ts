/**
 * Describes how something behaves in the different framework versions. A behaviour is a record with one field for each
 * difference. The oldest version has all fields, and later versions override some of them:
 *
 *     const switchBehaviour = () =>
 *       behaviourAt<SwitchBehaviour>({ '1.35': { size: 20, hasLabel: false }, '2.3': { hasLabel: true } }, framework)
 *
 *     if (switchBehaviour().hasLabel) …
 */
import type { Framework } from './framework.ts'

/**
 * The fields that change in each framework version, the oldest version first. The first entry has all fields, and also
 * applies in versions before it.
 */
export type BehaviourByVersion<Behaviour extends object> = Readonly<Record<string, Partial<Behaviour>>>

/**
 * Returns the first entry of `behaviourByVersion` with the changes of all later versions that the framework has
 * reached.
 */
export function behaviourAt<Behaviour extends object>(
  behaviourByVersion: BehaviourByVersion<Behaviour>,
  framework: Framework,
): Behaviour {
  const [oldestEntry, ...laterEntries] = Object.entries(behaviourByVersion)
  const behaviour = { ...oldestEntry?.[1] }
  for (const [version, changedFields] of laterEntries) {
    if (framework.atLeast(version)) Object.assign(behaviour, changedFields)
  }
  return behaviour as Behaviour
}
