/**
 * Builds the names under which lists, breadcrumbs, markers and labels show the server's records. The names are plain
 * text.
 */
import { format } from './format/text.ts'
import { framework } from './framework.ts'
import { locale } from './locale.ts'

type Text = string | null | undefined

/** Returns a name such as "Main house (B12)", with the popular name first. */
export function buildNavigationNodeName(node: { name?: Text; popularName?: Text }): string {
  return node.popularName ? `${node.popularName} (${node.name ?? ''})` : (node.name ?? '')
}

/** Fills a pattern such as "{0} ({1})". If a placeholder is repeated, only the first one is replaced. */
function fillNamePattern(pattern: string, ...values: Text[]): string {
  return pattern.replace(/\{(\d)\}/g, (placeholder, index, position) => {
    const isFirstOccurrence = position === pattern.indexOf(placeholder)
    return index in values && isFirstOccurrence ? (values[index] ?? '') : placeholder
  })
}

export function buildOrganisationName(organisation: { name?: Text; code?: Text }): string {
  return fillNamePattern(locale.msgMobileCommon.organisationPresentation, organisation.name, organisation.code)
}

export function buildPersonName(person: { firstname?: Text; lastname?: Text; middlename?: Text }): string {
  return fillNamePattern(
    locale.msgMobileCommon.personPresentation,
    person.firstname,
    person.lastname,
    person.middlename,
  )
}

export function buildWorkspaceTypeName(category: { name?: Text }, type: { name?: Text }): string {
  return fillNamePattern(locale.msgMobileCommon.workspaceTypePresentation, category.name, type.name)
}

export function buildComponentName(info: { name?: Text; typeName?: Text; typeGroupName?: Text }): string {
  if (framework.atLeast('2.1')) return format('{0} ({1})', info.name || '-', info.typeName)
  return format('{0} / {1}', info.typeGroupName, info.typeName)
}

/** Returns a path such as "Site / Building". The ancestors are given in reverse order, starting with the parent. */
export function buildNavigationNodeAscendantsPath(ascendants: readonly { name?: Text }[] | null | undefined): string {
  return (ascendants ?? [])
    .map(({ name }) => name ?? '')
    .reverse()
    .join(' / ')
}

/** Returns a name such as "B12 (Main house)". `buildNavigationNodeName` has the reverse order. */
function nameWithPopularName(name?: Text, popularName?: Text): string {
  return popularName ? `${name ?? ''} (${popularName})` : (name ?? '')
}

export const buildingOutput = nameWithPopularName
export const outdoorOutput = nameWithPopularName
export const floorOutput = nameWithPopularName
export const componentOutput = nameWithPopularName
export const workspaceOutput = nameWithPopularName

export function navigationFolderOutput(name?: Text, popularName?: Text): string {
  return framework.atLeast('2.5') ? nameWithPopularName(name, popularName) : popularName || (name ?? '')
}
