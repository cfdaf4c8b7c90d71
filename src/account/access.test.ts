import { expect, onTestFinished, test } from 'vitest'
import { buildSettings } from '../platform/buildSettings.ts'
import { getCommentPermissionByUser, hasFunctionalityAccess, hasModuleAccess } from './access.ts'
import { vorhold } from './vorhold.ts'

const app = `${buildSettings.makerDomain}.roomvio`
const web = `${buildSettings.makerDomain}.tandrelweb`

test('users have the permissions that their groups grant for an application', () => {
  const user = {
    userGroupApplicationFunctionalities: { [app]: ['scan'], [web]: ['comment.view', 'comment.create'] },
    userGroupApplicationModules: { [app]: ['floor'] },
  }
  expect([hasFunctionalityAccess(user, 'scan'), hasFunctionalityAccess(user, 'scan', '')]).toEqual([true, true])
  expect([hasFunctionalityAccess(user, 'scan', web), hasFunctionalityAccess(user, 'Scan')]).toEqual([false, false])
  expect([hasModuleAccess(user, 'floor'), hasModuleAccess(user, 'scan')]).toEqual([true, false])
  expect(getCommentPermissionByUser(user)).toEqual({ view: true, create: true, update: false, delete: false })
  expect(hasFunctionalityAccess({}, 'scan')).toBe(false)
})

test('permissions are checked for another application after a script has changed the application type', () => {
  const { settings } = vorhold
  onTestFinished(() => void Object.assign(settings, { applicationType: app }))
  settings.applicationType = 'org.example.other'
  const rights = { 'org.example.other': ['scan'] }
  expect(hasFunctionalityAccess({ userGroupApplicationFunctionalities: rights }, 'scan')).toBe(true)
  expect(hasModuleAccess({ userGroupApplicationModules: rights }, 'scan')).toBe(true)
})

test.each([{ userOrganisationAdmin: true }, { userGroupAdministrator: true }])(
  'administrators (%j) may use all functionalities, but only the modules that their groups grant',
  user => {
    expect(getCommentPermissionByUser(user)).toEqual({ view: true, create: true, update: true, delete: true })
    expect(hasModuleAccess(user, 'floor')).toBe(false)
  },
)
