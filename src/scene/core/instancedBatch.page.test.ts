import {
  BufferGeometry,
  Color,
  Group,
  LineBasicMaterial,
  LineSegments,
  OrthographicCamera,
  Scene,
  Vector3,
} from 'three'
import { expect, onTestFinished, test } from 'vitest'
import { DrawList } from './drawList.ts'
import { disposeRenderer, newRenderer } from './renderer.ts'

test('renders copies of lines with one draw call', () => {
  const size = 10
  const renderer = newRenderer()
  onTestFinished(() => disposeRenderer(renderer))
  renderer.setSize(size, size)
  const camera = new OrthographicCamera(0, size, size, 0, -1, 1)
  const line = new BufferGeometry().setFromPoints([new Vector3(0, 0.5, 0), new Vector3(size, 0.5, 0)])
  const material = new LineBasicMaterial({ color: 'black' })
  const copies = [2, 6].map(row => {
    const copy = new LineSegments(line, material)
    copy.position.y = row
    return copy
  })
  const models = new Group().add(...copies)
  const scene = new Scene().add(models)
  scene.background = new Color('white')
  new DrawList(scene, models).render(renderer, camera)

  const pixels = new Uint8Array(size * size * 4)
  const gl = renderer.getContext()
  gl.readPixels(0, 0, size, size, gl.RGBA, gl.UNSIGNED_BYTE, pixels)
  const rows = Array.from({ length: size }, (_, row) => row)
  const blackRows = rows.filter(row => pixels[row * size * 4] === 0)
  expect([renderer.info.render.calls, blackRows]).toEqual([1, [2, 6]])
})
