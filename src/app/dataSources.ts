/**
 * The catalogue as the app knows it. Nine generations run from this source, each on the framework of its own number:
 * whatever the oldest one lacks may be missing here, and the compiler asks for a guard.
 */
import type { Catalogue } from '../catalogue/catalogue.ts'
// biome-ignore lint/style/noRestrictedImports: the one place that hands it on
import { dataSources as newest } from '../catalogue/dataSources.ts'

type OfAll<Newest, Oldest> = Newest extends (...args: never[]) => unknown
  ? Newest
  : { [Name in keyof Newest]: Name extends keyof Oldest ? OfAll<Newest[Name], Oldest[Name]> : Newest[Name] | undefined }

export const dataSources: OfAll<Catalogue<'2.6'>, Catalogue<'1.7'>> = newest
