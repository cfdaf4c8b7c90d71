/** A sign-in page within the app. No screen shows it: signing in happens on the page `vorhold/login.html`. */
import { registerComponent } from '../core/component.ts'

export const pageLogin = registerComponent('pageLogin', {
  init(_page, _onSignedIn?: () => void) {},
})
