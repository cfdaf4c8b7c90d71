/** The Vorhold client as the global `vorhold`, for scripts that need the user. */
import './pageLogin.ts'
import { vorhold } from './vorhold.ts'

Reflect.set(window, 'vorhold', vorhold)
