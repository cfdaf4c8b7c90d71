/** What the signed-in user may do, by the rights that the user's groups grant for each application. */
import { applicationType, built } from '../platform/built.ts'

/** The part of the signed-in user's record that holds the rights. */
export interface AccessRights {
  userOrganisationAdmin?: boolean
  userGroupAdministrator?: boolean
  userGroupApplicationFunctionalities?: Rights
  userGroupApplicationModules?: Rights
}

/** Keys by application type. */
type Rights = Record<string, string[]>

/** The maker's web product, under which the rights to comments are granted. */
const webApplicationType = `${built.makerDomain}.tandrelweb`

/** Administrators may use every functionality. */
export function hasFunctionalityAccess(tokenUser: AccessRights, functionality: string, application = ''): boolean {
  if (tokenUser.userOrganisationAdmin === true || tokenUser.userGroupAdministrator === true) return true
  return grants(tokenUser.userGroupApplicationFunctionalities, application || applicationType, functionality)
}

/** Modules are granted by the groups alone, to administrators too. */
export function hasModuleAccess(tokenUser: AccessRights, module: string): boolean {
  return grants(tokenUser.userGroupApplicationModules, applicationType, module)
}

export function getCommentPermissionByUser(tokenUser: AccessRights) {
  const may = (operation: string) => hasFunctionalityAccess(tokenUser, `comment.${operation}`, webApplicationType)
  return { view: may('view'), create: may('create'), update: may('update'), delete: may('delete') }
}

function grants(rights: Rights | undefined, application: string, key: string): boolean {
  return rights?.[application]?.includes(key) ?? false
}
