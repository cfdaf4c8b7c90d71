/** What one framework version has and another has not, or has otherwise. */
import type { Framework } from '../core/framework.ts'

export const versions = [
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

export type Version = (typeof versions)[number]

/** Made with `since` and `changes` (`declare.ts`). */
export class Changes<Forms extends object> {
  readonly forms: Forms
  constructor(forms: Forms) {
    this.forms = forms
  }
}

/** The form that holds in this framework version; undefined where there is none. */
export function formOf(declared: unknown, framework: Framework): unknown {
  if (!(declared instanceof Changes)) return declared
  return formOf(Object.entries(declared.forms).findLast(([version]) => framework.atLeast(version))?.[1], framework)
}

type UpTo<V, List = typeof versions> = List extends readonly [infer First, ...infer Rest]
  ? First | (First extends V ? never : UpTo<V, Rest>)
  : never

type Newest<Forms, Held extends keyof Forms> = {
  [V in Held]: [Exclude<Held, UpTo<V>>] extends [never] ? Forms[V] : never
}[Held]

/** The type of `formOf`. */
export type FormOf<Declared, V extends Version> =
  Declared extends Changes<infer Forms> ? FormOf<Newest<Forms, keyof Forms & UpTo<V>>, V> : Declared
