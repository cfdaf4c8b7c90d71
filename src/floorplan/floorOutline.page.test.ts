import { expect, test } from 'vitest'
import { succeeded } from '../core/deferred.ts'
import { newFloorOutline } from './floorOutline.ts'
import type { FloorSource } from './floorView.ts'

/** Thirty rooms of four metres in a row, with a chair in the first one's corner and a desk in its middle. */
const row = Array.from({ length: 30 }, (_, index) => {
  const [left, right] = [index * 4, index * 4 + 4]
  const coords = [left, right, right, left].map((x, corner) => ({ x, y: corner < 2 ? 0 : 4 }))
  return { id: index + 1, name: `Room ${index + 1}`, outline: { coords }, utilityCoord: { x: left + 2, y: 2 } }
})
const floor = {
  id: 1,
  getWorkspaceInfos: () => succeeded(row),
  getFloorInfo: () =>
    succeeded({ floorComponentInfos: [{ id: 5, x: 0, y: 4 }], workspaceComponentInfos: [{ id: 6, x: 2, y: 2 }] }),
} as unknown as FloorSource

test('a tap tells of the room and of the furniture near the finger, and a room chosen elsewhere stays in sight', () => {
  document.body.innerHTML = '<div style="width: 400px; height: 400px"></div>'
  const container = document.body.firstElementChild as HTMLElement
  const taps: unknown[] = []
  const view = newFloorOutline(container, (...tap) => taps.push(tap))
  view.show(floor)

  const place = (id: number) => container.querySelector(`[data-workspaceid="${id}"]`)!.getBoundingClientRect()
  const tap = (x: number, y: number) => {
    const at = { clientX: place(1).left + x, clientY: place(1).top + y }
    document.elementFromPoint(at.clientX, at.clientY)!.dispatchEvent(new MouseEvent('click', { ...at, bubbles: true }))
  }
  tap(5, 5)
  tap(place(1).width - 2, 2)
  tap(-5, 5)
  expect(taps).toEqual([
    ['workspace', 1],
    ['component', 5],
    ['workspace', 1],
    ['component', 5],
  ])

  expect(place(30).left).toBeGreaterThan(400)
  view.showSelection('workspace', new Set([30]))
  view.zoomTo?.('workspace', 30)
  expect(place(30).right).toBeLessThan(400)
  for (const width of [2000, 400]) {
    container.style.width = `${width}px`
    view.resize()
  }
  expect(place(30).right).toBeLessThan(400)
})
