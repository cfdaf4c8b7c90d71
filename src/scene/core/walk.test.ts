import { expect, test } from 'vitest'
import { jump, newWalker, type Steering, walk } from './walk.ts'

const still: Steering = { forward: false, backward: false, left: false, right: false }

/** Walks in steps of the length, and answers the whole way and the greatest height. */
function walkFor(seconds: number, steering: Partial<Steering>, step = 1 / 60, walker = newWalker()) {
  const way = { right: 0, ahead: 0, highest: 0 }
  for (let time = 0; time < seconds - 1e-9; time += step) {
    const { right, ahead } = walk(walker, { ...still, ...steering }, step)
    way.right += right
    way.ahead += ahead
    way.highest = Math.max(way.highest, walker.height)
  }
  return way
}

test('a key that is held makes for 6 metres a second, in every direction', () => {
  expect(walkFor(2, { forward: true }).ahead).toBeCloseTo(11.4, 0)
  const aslant = walkFor(2, { backward: true, left: true })
  expect(Math.hypot(aslant.right, aslant.ahead)).toBeCloseTo(11.4, 0)
  expect([aslant.right < 0, aslant.ahead < 0]).toEqual([true, true])
  expect(walkFor(2, { forward: true, backward: true })).toEqual({ right: 0, ahead: 0, highest: 0 })
})

test('a jump rises by 60 centimetres and ends on the ground, and nobody jumps in the air', () => {
  const walker = newWalker()
  jump(walker)
  jump(walker)
  expect(walkFor(0.25, {}, 1 / 60, walker).highest).toBeCloseTo(0.6, 1)
  jump(walker)
  expect(walkFor(0.4, {}, 1 / 60, walker).highest).toBeLessThan(0.65)
  expect(walker).toMatchObject({ height: 0, canJump: true })
})

test('a long pause is a short step', () => {
  const walker = newWalker()
  walkFor(1, { forward: true }, 1 / 60, walker)
  expect(walk(walker, { ...still, forward: true }, 3600).ahead).toBeLessThan(1.3)
})
