/** The Vorhold client as the global `vorhold`, for scripts that need the user. */
import { publish } from '../core/library/publish.ts'
import { pageLogin } from './pageLogin.ts'
import { vorhold } from './vorhold.ts'

publish({ pageLogin })

Reflect.set(window, 'vorhold', vorhold)
