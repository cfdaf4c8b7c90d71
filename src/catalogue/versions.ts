/** What one framework version has and another has not, or has otherwise. */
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

/** Made with `since` and `changes` (`declare.ts`). */
export class VersionedValue<Forms extends object> {
  readonly valuesByVersion: Forms
  constructor(forms: Forms) {
    this.valuesByVersion = forms
  }
}

/** The form that holds in this framework version; undefined where there is none. */
export function resolveForVersion(declared: unknown, framework: Framework): unknown {
  if (!(declared instanceof VersionedValue)) return declared
  return resolveForVersion(
    Object.entries(declared.valuesByVersion).findLast(([version]) => framework.atLeast(version))?.[1],
    framework,
  )
}

type UpTo<V, List = typeof frameworkVersions> = List extends readonly [infer First, ...infer Rest]
  ? First | (First extends V ? never : UpTo<V, Rest>)
  : never

type Newest<Forms, Held extends keyof Forms> = {
  [V in Held]: [Exclude<Held, UpTo<V>>] extends [never] ? Forms[V] : never
}[Held]

/** The type of `resolveForVersion`. */
export type ResolvedForVersion<Declared, V extends FrameworkVersion> =
  Declared extends VersionedValue<infer Forms> ? ResolvedForVersion<Newest<Forms, keyof Forms & UpTo<V>>, V> : Declared
