/**
 * The catalogue with the types that fit all generations. Each generation runs on its own framework version, and the
 * oldest one lacks some operations. Here their type includes undefined, so that the compiler demands a check.
 */
import type { Catalogue } from '../catalogue/catalogueTypes.ts'
// biome-ignore lint/style/noRestrictedImports: this file replaces it for the rest of the app
import { dataSources as newestDataSources } from '../catalogue/dataSources.ts'

type AllVersions<Newest, Oldest> = Newest extends (...args: never[]) => unknown
  ? Newest
  : {
      [Name in keyof Newest]: Name extends keyof Oldest
        ? AllVersions<Newest[Name], Oldest[Name]>
        : Newest[Name] | undefined
    }

export const dataSources: AllVersions<Catalogue<'2.6'>, Catalogue<'1.7'>> = newestDataSources
