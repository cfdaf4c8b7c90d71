import { expect, onTestFinished, test, vi } from 'vitest'

// Before the imports, which read the page's version.
vi.hoisted(() => {
  document.documentElement.dataset['framework'] = '1.30'
})

import type { CanvasTexture, Mesh, MeshBasicMaterial } from 'three'
import { startFakeServer } from '../../../test/fakeServer.ts'
import { makeComponentIconForScripts } from './labels.ts'

test("a component's icon has the picture of the icon with the id, or that of all where there is none", async () => {
  onTestFinished(() => void vi.unstubAllGlobals())
  const drawing = new OffscreenCanvas(8, 8)
  const context = drawing.getContext('2d')!
  context.fillStyle = '#0000ff'
  context.fillRect(0, 0, 8, 8)
  const file = new FileReader()
  file.readAsDataURL(await drawing.convertToBlob())
  await new Promise(resolve => file.addEventListener('load', resolve))
  const server = startFakeServer({ '/componenttypeicon/5/filedata': file.result, '/componenttypeicon/6/filedata': 404 })
  const colourOf = async (iconId: number | null) => {
    const icon = await new Promise<Mesh>(resolve => makeComponentIconForScripts(7, '#ff0000', iconId as never, resolve))
    const { image } = (icon.material as MeshBasicMaterial).map as CanvasTexture
    return [...(image as HTMLCanvasElement).getContext('2d')!.getImageData(4, 4, 1, 1).data.slice(0, 3)]
  }
  const [red, blue] = [
    [255, 0, 0],
    [0, 0, 255],
  ]
  expect([await colourOf(5), await colourOf(6), await colourOf(null)]).toEqual([blue, red, red])
  expect(server.requests).toHaveLength(2)
})
