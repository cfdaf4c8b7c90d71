/** Publishes this folder's functions on `$` for organisations' scripts, and the Vorhold client as `window.vorhold`. */
import { publish } from '../core/library/publish.ts'
import { getCommentPermissionByUser, hasFunctionalityAccess, hasModuleAccess } from './access.ts'
import { pageLogin } from './pageLogin.ts'
import { vorhold } from './vorhold.ts'

publish({ getCommentPermissionByUser, hasFunctionalityAccess, hasModuleAccess, pageLogin })

Reflect.set(window, 'vorhold', vorhold)
