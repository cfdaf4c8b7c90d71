/** Tests follow each other more quickly than people tap. A key tells that none of their taps belongs to the one before. */
import { beforeEach } from 'vitest'

beforeEach(() => {
  window.dispatchEvent(new KeyboardEvent('keydown'))
})
