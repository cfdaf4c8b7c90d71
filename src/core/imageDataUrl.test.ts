/*
 * Checks how the framework version decides whether a picture keeps its declared type or becomes a
 * JPEG data URL.
 */
import { expect, test } from 'vitest'
import { setFrameworkVersion } from '../../test/frameworkVersion.ts'
import { imageDataUrl } from './imageDataUrl.ts'

// In the last row, the low bytes of the three characters are FF D8 FF, which base64 writes as
// "/9j/".
test.each([
  ['2.6', 'data:image/png;base64,/9j/', 'data:image/jpeg;base64,/9j/'],
  ['2.1', 'data:image/png;base64,/9j/', 'data:image/png;base64,/9j/'],
  ['2.1', '\u{f7ff}\u{f7d8}\u{f7ff}', 'data:image/jpeg;base64,/9j/'],
])('framework %s converts the response %j to %s', (version, response, dataUrl) => {
  setFrameworkVersion(version)
  expect(imageDataUrl(response)).toBe(dataUrl)
})
