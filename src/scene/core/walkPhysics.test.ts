import { expect, test } from 'vitest'
import { moveWalker, newWalker, type PressedDirections, startJump } from './walkPhysics.ts'

const noKeys: PressedDirections = { forward: false, backward: false, left: false, right: false }

/** Walks for some time, with `step` seconds per frame. Returns the distances, and the greatest height on the way. */
function walkFor(seconds: number, pressed: Partial<PressedDirections>, step = 1 / 60, walker = newWalker()) {
  const movement = { right: 0, ahead: 0, highest: 0 }
  for (let time = 0; time < seconds - 1e-9; time += step) {
    const { right, ahead } = moveWalker(walker, { ...noKeys, ...pressed }, step)
    movement.right += right
    movement.ahead += ahead
    movement.highest = Math.max(movement.highest, walker.height)
  }
  return movement
}

test('accelerates to 6 metres per second in every direction while a key is held', () => {
  expect(walkFor(2, { forward: true }).ahead).toBeCloseTo(11.4, 0)
  const diagonal = walkFor(2, { backward: true, left: true })
  expect(Math.hypot(diagonal.right, diagonal.ahead)).toBeCloseTo(11.4, 0)
  expect([diagonal.right < 0, diagonal.ahead < 0]).toEqual([true, true])
  expect(walkFor(2, { forward: true, backward: true })).toEqual({ right: 0, ahead: 0, highest: 0 })
})

test('jumps 60 centimetres high, lands on the ground, and can’t jump again in the air', () => {
  const walker = newWalker()
  startJump(walker)
  startJump(walker)
  expect(walkFor(0.25, {}, 1 / 60, walker).highest).toBeCloseTo(0.6, 1)
  startJump(walker)
  expect(walkFor(0.4, {}, 1 / 60, walker).highest).toBeLessThan(0.65)
  expect(walker).toMatchObject({ height: 0, canJump: true })
})

test('moves only a short distance after a long pause', () => {
  const walker = newWalker()
  walkFor(1, { forward: true }, 1 / 60, walker)
  expect(moveWalker(walker, { ...noKeys, forward: true }, 3600).ahead).toBeLessThan(1.3)
})
