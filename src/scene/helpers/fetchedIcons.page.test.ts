/*
 * Checks that scripts in framework 1.30 pass an icon's id, not its URL, and that the image then
 * comes from the server. A single pixel tells the outcomes apart: blue is the server's image, red
 * the background that shows through the default one.
 */
import { expect, onTestFinished, test, vi } from 'vitest'

// Before the imports, which read the page's version.
vi.hoisted(() => {
  document.documentElement.dataset['framework'] = '1.30'
})

import type { CanvasTexture, Mesh, MeshBasicMaterial } from 'three'
import { startFakeServer } from '../../../test/fakeServer.ts'
import { makeComponentIconForScripts } from './componentIconMeshes.ts'

async function createBlueImageUrl(): Promise<string> {
  const canvas = new OffscreenCanvas(8, 8)
  const context = canvas.getContext('2d')!
  context.fillStyle = '#0000ff'
  context.fillRect(0, 0, 8, 8)
  const reader = new FileReader()
  reader.readAsDataURL(await canvas.convertToBlob())
  // The listener is added in time, because the reader fires `load` in a later task.
  await new Promise(resolve => reader.addEventListener('load', resolve))
  return reader.result as string
}

/** Creates an icon with a red background, and returns the colour of a pixel that its image covers. */
async function colorOfIcon(iconId: number | null): Promise<number[]> {
  // The function's type is a union of one that takes an id and one that takes a URL, so a number
  // needs the cast.
  const icon = await new Promise<Mesh>(resolve => makeComponentIconForScripts(7, '#ff0000', iconId as never, resolve))
  const { image } = (icon.material as MeshBasicMaterial).map as CanvasTexture
  return [...(image as HTMLCanvasElement).getContext('2d')!.getImageData(4, 4, 1, 1).data.slice(0, 3)]
}

test('in framework 1.30, icons for scripts show the image with this id, or else the default image', async () => {
  onTestFinished(() => void vi.unstubAllGlobals())
  const server = startFakeServer({
    '/componenttypeicon/5/filedata': await createBlueImageUrl(),
    '/componenttypeicon/6/filedata': 404,
  })
  const red = [255, 0, 0]
  const blue = [0, 0, 255]
  expect(await colorOfIcon(5)).toEqual(blue)
  expect(await colorOfIcon(6)).toEqual(red)
  expect(await colorOfIcon(null)).toEqual(red)
  // The null id goes to the default image without a request, so three icons cause two.
  expect(server.requests).toHaveLength(2)
})
