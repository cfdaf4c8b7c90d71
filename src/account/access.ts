/** Checks what the signed-in user may do. The user's groups grant these rights separately for each application. */
import { buildSettings } from '../platform/buildSettings.ts'
import type { TokenUser } from './tokenUser.ts'
import { vorhold } from './vorhold.ts'

/** The maker's web product. The rights to view and change comments are granted for it, not for this app. */
const webApplicationType = `${buildSettings.makerDomain}.tandrelweb`

/** Whether the user may use a functionality of `application`, by default of this app. Administrators may use all. */
export function hasFunctionalityAccess(
  tokenUser: Partial<TokenUser>,
  functionality: string,
  application = '',
): boolean {
  if (tokenUser.userOrganisationAdmin === true || tokenUser.userGroupAdministrator === true) return true
  const type = application || vorhold.settings.applicationType
  return isGranted(tokenUser.userGroupApplicationFunctionalities, type, functionality)
}

/** Whether the user may use a module of this app. Administrators, too, need a group that grants it. */
export function hasModuleAccess(tokenUser: Partial<TokenUser>, module: string): boolean {
  return isGranted(tokenUser.userGroupApplicationModules, vorhold.settings.applicationType, module)
}

export function getCommentPermissionByUser(tokenUser: Partial<TokenUser>) {
  const may = (operation: string) => hasFunctionalityAccess(tokenUser, `comment.${operation}`, webApplicationType)
  return { view: may('view'), create: may('create'), update: may('update'), delete: may('delete') }
}

function isGranted(rights: Record<string, string[]> | undefined, application: string, key: string): boolean {
  return rights?.[application]?.includes(key) ?? false
}
