import { Color } from 'three'
import { expect, test } from 'vitest'
import { newRenderer, releaseRenderer } from './renderer.ts'

test('a graphics context that was lost comes back with its ground', async () => {
  const renderer = newRenderer()
  const ground = () => renderer.getClearColor(new Color()).getHexString()
  const told = (name: string, change: () => void) =>
    new Promise(resolve => {
      renderer.domElement.addEventListener(name, resolve, { once: true })
      change()
    })
  const before = ground()
  expect(before).not.toBe('000000')
  await told('webglcontextlost', () => renderer.forceContextLoss())
  // It can't come back while its loss is being told.
  await new Promise(resolve => setTimeout(resolve))
  await told('webglcontextrestored', () => renderer.forceContextRestore())
  expect(ground()).toBe(before)
  releaseRenderer(renderer)
})
