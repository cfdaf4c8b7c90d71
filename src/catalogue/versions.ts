/** Values that differ between framework versions, such as an operation that was added or whose path has changed. */
import type { Framework } from '../core/framework.ts'

export const frameworkVersions = [
  '1.7',
  '1.16',
  '1.17',
  '1.18',
  '1.19',
  '1.21',
  '1.22',
  '1.23',
  '1.24',
  '1.26',
  '1.30',
  '1.32',
  '1.33',
  '1.34',
  '1.35',
  '1.36',
  '1.37',
  '1.38',
  '2.0',
  '2.1',
  '2.2',
  '2.3',
  '2.4',
  '2.5',
  '2.6',
] as const

export type FrameworkVersion = (typeof frameworkVersions)[number]

/**
 * A value that differs between framework versions. `valuesByVersion` has an entry for each version in which the value
 * has changed, the oldest version first. `undefined` means that there is no value since that version. Use `since` and
 * `byVersion` to create instances.
 */
export class VersionedValue<ValuesByVersion extends object> {
  readonly valuesByVersion: ValuesByVersion
  constructor(valuesByVersion: ValuesByVersion) {
    this.valuesByVersion = valuesByVersion
  }
}

/** Returns the value that applies in a framework version. Values that aren't versioned are returned as they are. */
export function resolveForVersion(value: unknown, framework: Framework): unknown {
  if (!(value instanceof VersionedValue)) return value
  const latestEntry = Object.entries(value.valuesByVersion).findLast(([version]) => framework.atLeast(version))
  return resolveForVersion(latestEntry?.[1], framework)
}

/** The type of the value that `resolveForVersion` returns. */
export type ResolvedForVersion<Value, V extends FrameworkVersion> =
  Value extends VersionedValue<infer ValuesByVersion>
    ? ResolvedForVersion<LatestValue<ValuesByVersion, keyof ValuesByVersion & VersionsUpTo<V>>, V>
    : Value

type VersionsUpTo<V, Versions = typeof frameworkVersions> = Versions extends readonly [infer First, ...infer Rest]
  ? First | (First extends V ? never : VersionsUpTo<V, Rest>)
  : never

/** The value of the newest version in `Versions`. */
type LatestValue<ValuesByVersion, Versions extends keyof ValuesByVersion> = {
  [V in Versions]: [Exclude<Versions, VersionsUpTo<V>>] extends [never] ? ValuesByVersion[V] : never
}[Versions]
