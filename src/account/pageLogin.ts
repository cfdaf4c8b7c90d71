/**
 * A component that does nothing: the app doesn't use it, since users sign in on `vorhold/login.html`. It exists for
 * organisations' scripts that call it.
 */
import { registerComponent } from '../core/component.ts'

export const pageLogin = registerComponent('pageLogin', {
  init(_page, _onSignedIn?: () => void) {},
})
