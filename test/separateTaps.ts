/**
 * Presses a key before each test in a page. The app then doesn't treat the first tap of the test as the second tap of a
 * double tap, although the last tap of the previous test was only a moment ago.
 */
import { beforeEach } from 'vitest'

beforeEach(() => {
  window.dispatchEvent(new KeyboardEvent('keydown'))
})
