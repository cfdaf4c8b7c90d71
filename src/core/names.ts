/**
 * The one-line names under which lists, breadcrumbs, markers and labels show the server's records. They answer plain
 * text, which goes into the page as text.
 */
import { format } from './format/text.ts'
import { framework } from './framework.ts'
import { locale } from './locale.ts'

type Text = string | null | undefined

/** "Main house (B12)": the popular name first. */
export function buildNavigationNodeName(node: { name?: Text; popularName?: Text }): string {
  return node.popularName ? `${node.popularName} (${node.name ?? ''})` : (node.name ?? '')
}

/** Fills a language's pattern for a name. Unlike other texts it has each place once: a repeated one stays as it is. */
function present(pattern: string, ...values: Text[]): string {
  return pattern.replace(/\{(\d)\}/g, (place, index, position) =>
    index in values && position === pattern.indexOf(place) ? (values[index] ?? '') : place,
  )
}

export function buildOrganisationName(organisation: { name?: Text; code?: Text }): string {
  return present(locale.msgMobileCommon.organisationPresentation, organisation.name, organisation.code)
}

export function buildPersonName(person: { firstname?: Text; lastname?: Text; middlename?: Text }): string {
  return present(locale.msgMobileCommon.personPresentation, person.firstname, person.lastname, person.middlename)
}

export function buildWorkspaceTypeName(category: { name?: Text }, type: { name?: Text }): string {
  return present(locale.msgMobileCommon.workspaceTypePresentation, category.name, type.name)
}

export function buildComponentName(info: { name?: Text; typeName?: Text; typeGroupName?: Text }): string {
  if (framework.atLeast('2.1')) return format('{0} ({1})', info.name || '-', info.typeName)
  return format('{0} / {1}', info.typeGroupName, info.typeName)
}

/** The ascendants come nearest first and are shown from the top down. */
export function buildNavigationNodeAscendantsPath(ascendants: readonly { name?: Text }[] | null | undefined): string {
  return (ascendants ?? [])
    .map(({ name }) => name ?? '')
    .reverse()
    .join(' / ')
}

/** "B12 (Main house)": the name first, the other way round than `buildNavigationNodeName`. */
function nameFirst(name?: Text, popularName?: Text): string {
  return popularName ? `${name ?? ''} (${popularName})` : (name ?? '')
}

export const buildingOutput = nameFirst
export const outdoorOutput = nameFirst
export const floorOutput = nameFirst
export const componentOutput = nameFirst
export const workspaceOutput = nameFirst

export function navigationFolderOutput(name?: Text, popularName?: Text): string {
  return framework.atLeast('2.5') ? nameFirst(name, popularName) : popularName || (name ?? '')
}
