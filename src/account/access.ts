/** What the signed-in user may do, by the rights that the user's groups grant for each application. */
import { built } from '../platform/built.ts'
import type { TokenUser } from './tokenUser.ts'
import { vorhold } from './vorhold.ts'

/** The maker's web product, under which the rights to comments are granted. */
const webApplicationType = `${built.makerDomain}.tandrelweb`

/** Administrators may use every functionality. */
export function hasFunctionalityAccess(
  tokenUser: Partial<TokenUser>,
  functionality: string,
  application = '',
): boolean {
  if (tokenUser.userOrganisationAdmin === true || tokenUser.userGroupAdministrator === true) return true
  const type = application || vorhold.settings.applicationType
  return grants(tokenUser.userGroupApplicationFunctionalities, type, functionality)
}

/** Modules are granted by the groups alone, to administrators too. */
export function hasModuleAccess(tokenUser: Partial<TokenUser>, module: string): boolean {
  return grants(tokenUser.userGroupApplicationModules, vorhold.settings.applicationType, module)
}

export function getCommentPermissionByUser(tokenUser: Partial<TokenUser>) {
  const may = (operation: string) => hasFunctionalityAccess(tokenUser, `comment.${operation}`, webApplicationType)
  return { view: may('view'), create: may('create'), update: may('update'), delete: may('delete') }
}

function grants(rights: Record<string, string[]> | undefined, application: string, key: string): boolean {
  return rights?.[application]?.includes(key) ?? false
}
