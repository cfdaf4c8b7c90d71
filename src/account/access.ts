/** Checks the permissions of a user. Groups of users have separate permissions for each application. */
import { buildSettings } from '../platform/buildSettings.ts'
import type { TokenUser } from './tokenUser.ts'
import { vorhold } from './vorhold.ts'

/**
 * The vendor's web application. Permissions for comments are granted for that application, and apply in this app, too.
 */
const webApplicationType = `${buildSettings.makerDomain}.tandrelweb`

/**
 * Whether the user may use a functionality of an application. The default application is this app. Administrators may
 * use all functionalities.
 */
export function hasFunctionalityAccess(
  tokenUser: Partial<TokenUser>,
  functionality: string,
  application = '',
): boolean {
  if (tokenUser.userOrganisationAdmin === true || tokenUser.userGroupAdministrator === true) return true
  const applicationType = application || vorhold.settings.applicationType
  return isGranted(tokenUser.userGroupApplicationFunctionalities, applicationType, functionality)
}

/** Whether one of the user's groups may use a module of this app. Even administrators need such a group. */
export function hasModuleAccess(tokenUser: Partial<TokenUser>, module: string): boolean {
  return isGranted(tokenUser.userGroupApplicationModules, vorhold.settings.applicationType, module)
}

export function getCommentPermissionByUser(tokenUser: Partial<TokenUser>) {
  const may = (operation: string) => hasFunctionalityAccess(tokenUser, `comment.${operation}`, webApplicationType)
  return { view: may('view'), create: may('create'), update: may('update'), delete: may('delete') }
}

function isGranted(
  permissions: Record<string, string[]> | undefined,
  applicationType: string,
  permission: string,
): boolean {
  return permissions?.[applicationType]?.includes(permission) ?? false
}
