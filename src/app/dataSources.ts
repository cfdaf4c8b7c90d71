/**
 * The catalogue of server operations, with types that are correct in all generations of the app. The framework versions
 * of the first generations lack some operations. The type of such an operation includes undefined, so the compiler
 * makes callers check whether the operation exists.
 */
import type { Catalogue } from '../catalogue/catalogueTypes.ts'
// biome-ignore lint/style/noRestrictedImports: the rest of the app imports the catalogue from this file
import { dataSources as newestDataSources } from '../catalogue/dataSources.ts'

/** The type of the newest catalogue, except that everything which the oldest one lacks can be undefined. */
type AllVersions<Newest, Oldest> = Newest extends (...args: never[]) => unknown
  ? Newest
  : {
      [Name in keyof Newest]: Name extends keyof Oldest
        ? AllVersions<Newest[Name], Oldest[Name]>
        : Newest[Name] | undefined
    }

export const dataSources: AllVersions<Catalogue<'2.6'>, Catalogue<'1.7'>> = newestDataSources
