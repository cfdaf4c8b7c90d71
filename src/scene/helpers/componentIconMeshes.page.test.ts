/*
 * Checks that the callback is reached for icons with or without a usable image, and at once for
 * rings.
 */
import type { Mesh } from 'three'
import { expect, test, vi } from 'vitest'
import { makeComponentIcon, makeComponentIconHitBox } from './componentIconMeshes.ts'

test('calls back with an icon even if its image is missing or broken', async () => {
  // Null and undefined select the default image at once, while the broken data URL first fires
  // `onerror`, which then loads the default.
  const imageUrls = [null, 'data:image/png;base64,broken', undefined]
  const icons = await Promise.all(
    imageUrls.map(url => new Promise<Mesh>(resolve => makeComponentIcon(7, '#ff0000', url, resolve))),
  )
  expect(icons).toMatchObject(imageUrls.map(() => ({ componentId: 7, isHitbox: false })))
})

test('calls back synchronously with the ring that receives taps', () => {
  const onComplete = vi.fn()
  makeComponentIconHitBox(7, '#ff0000', onComplete)
  expect(onComplete.mock.calls).toMatchObject([[{ componentId: 7, isHitbox: true }]])
})
