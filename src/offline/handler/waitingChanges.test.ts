import { expect, test } from 'vitest'
import { type Change, fileNameOf, newChange } from './changes.ts'
import { withWaitingChanges } from './waitingChanges.ts'

const form = new FormData()
form.append('fileName', 'desk.jpeg')
const made = newChange(137, { surveyInstanceObjectId: 7, formData: form })

const queueOf = (...changes: [CBID: number, args: object][]) => ({
  changes: [...changes.map(([CBID, args]) => newChange(CBID, args))].map((change, number) => ({ ...change, number })),
  pictureIds: new Map([['1_2', 12]]),
})

test.each<[string, CBID: number, answer: unknown, changes: [number, object][], expected: unknown]>([
  [
    'the last status of an activity, in a list',
    108,
    [
      { id: 3, statusId: 1 },
      { id: 4, statusId: 1 },
    ],
    [
      [114, { activityId: '4', statusId: 2 }],
      [114, { activityId: 4, statusId: 3 }],
    ],
    [
      { id: 3, statusId: 1 },
      { id: 4, statusId: 3 },
    ],
  ],
  [
    'several changes of one activity',
    110,
    { id: 4, statusId: 1, name: 'Hall' },
    [
      [116, { cleaningActivity: { id: 4, statusId: 2 } }],
      [128, { activityId: 4, specialDone: true }],
    ],
    { id: 4, statusId: 2, name: 'Hall', specialDone: true },
  ],
  [
    'values of a survey object, entered and taken back',
    155,
    [
      { id: 7, valueData: null },
      { id: 8, valueData: { statusId: 1 } },
    ],
    [
      [134, { surveyInstanceObjectId: 7, submitData: { statusId: 2 } }],
      [140, { surveyInstanceObjectId: 8 }],
    ],
    [
      { id: 7, valueData: { statusId: 2 } },
      { id: 8, valueData: null },
    ],
  ],
  [
    'pictures that were described and removed, by an id that was given here too',
    136,
    [
      { id: 11, name: 'a' },
      { id: 12, name: 'b' },
    ],
    [
      [164, { galleryImageFile: { id: 11, description: 'A desk' } }],
      [120, { galleryImageFileId: '1_2' }],
    ],
    [{ id: 11, name: 'a', description: 'A desk' }],
  ],
  ['nothing where there is no answer', 139, undefined, [[140, { surveyInstanceObjectId: 7 }]], undefined],
])('%s', (_what, CBID, answer, changes, expected) => {
  expect(withWaitingChanges(CBID, { surveyInstanceObjectId: 7 }, answer, queueOf(...changes))).toEqual(expected)
})

test('a new picture without a name gets one, by which the server can be asked for it', () => {
  const nameless = new FormData()
  nameless.append('fileName', '')
  for (const formData of [nameless, new FormData()]) {
    const change = newChange(137, { surveyInstanceObjectId: 7, formData })
    expect(fileNameOf(change)).toBe(`${change.pictureId}.jpeg`)
  }
})

test('a new picture stands in the list of its owner alone, and not once it was refused', () => {
  const change: Change = { ...made, number: 1 }
  const listOf = (surveyInstanceObjectId: number, refusal?: string, known: unknown = []) =>
    withWaitingChanges(136, { surveyInstanceObjectId }, known, {
      changes: [refusal ? { ...change, refusal } : change],
      pictureIds: new Map(),
    })
  expect(listOf(7)).toEqual([{ id: made.pictureId, name: 'desk.jpeg' }])
  expect([listOf(8), listOf(7, 'Too large')]).toEqual([[], []])
  expect([listOf(7, undefined, null), listOf(8, undefined, null)]).toMatchObject([[{ name: 'desk.jpeg' }], null])
})
