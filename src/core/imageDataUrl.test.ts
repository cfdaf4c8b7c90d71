import { afterEach, expect, test } from 'vitest'
import { framework, frameworkOf } from './framework.ts'
import { imageDataUrl } from './imageDataUrl.ts'

const newest = framework.atLeast
afterEach(() => Object.assign(framework, { atLeast: newest }))

test.each([
  ['2.6', 'data:image/png;base64,/9j/', 'data:image/jpeg;base64,/9j/'],
  ['2.1', 'data:image/png;base64,/9j/', 'data:image/png;base64,/9j/'],
  ['2.1', '\u{f7ff}\u{f7d8}\u{f7ff}', 'data:image/jpeg;base64,/9j/'],
])('in %s the answer %j is shown as %s', (version, answer, address) => {
  Object.assign(framework, { atLeast: frameworkOf(version).atLeast })
  expect(imageDataUrl(answer)).toBe(address)
})
