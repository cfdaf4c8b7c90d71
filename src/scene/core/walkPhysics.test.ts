import { expect, test } from 'vitest'
import { moveWalker, newWalker, type PressedDirections, startJump } from './walkPhysics.ts'

const still: PressedDirections = { forward: false, backward: false, left: false, right: false }

/** Walks for some time, with `step` seconds per frame. Returns the distances and the greatest height. */
function walkFor(seconds: number, steering: Partial<PressedDirections>, step = 1 / 60, walker = newWalker()) {
  const distance = { right: 0, ahead: 0, highest: 0 }
  for (let time = 0; time < seconds - 1e-9; time += step) {
    const { right, ahead } = moveWalker(walker, { ...still, ...steering }, step)
    distance.right += right
    distance.ahead += ahead
    distance.highest = Math.max(distance.highest, walker.height)
  }
  return distance
}

test('accelerates to 6 metres per second in every direction while a key is held', () => {
  expect(walkFor(2, { forward: true }).ahead).toBeCloseTo(11.4, 0)
  const aslant = walkFor(2, { backward: true, left: true })
  expect(Math.hypot(aslant.right, aslant.ahead)).toBeCloseTo(11.4, 0)
  expect([aslant.right < 0, aslant.ahead < 0]).toEqual([true, true])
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
  expect(moveWalker(walker, { ...still, forward: true }, 3600).ahead).toBeLessThan(1.3)
})
