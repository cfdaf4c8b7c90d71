/** The Vorhold client as the global `vorhold`, and what the user may do, for scripts that need to know. */
import { publish } from '../core/library/publish.ts'
import { getCommentPermissionByUser, hasFunctionalityAccess, hasModuleAccess } from './access.ts'
import { pageLogin } from './pageLogin.ts'
import { vorhold } from './vorhold.ts'

publish({ getCommentPermissionByUser, hasFunctionalityAccess, hasModuleAccess, pageLogin })

Reflect.set(window, 'vorhold', vorhold)
