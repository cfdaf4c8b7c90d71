import { expect, test } from 'vitest'
import { operationIds } from '../../offline/operations/operationIds.ts'
import { applyWaitingChanges } from './applyChanges.ts'
import type { Change } from './change.ts'
import { createChange } from './createChange.ts'
import { fileNameOf } from './newPictures.ts'

const formData = new FormData()
formData.append('fileName', 'desk.jpeg')
const pictureUpload = createChange(operationIds.uploadSurveyObjectPicture, { surveyInstanceObjectId: 7, formData })

const createQueue = (...changes: [operationId: number, args: object][]) => ({
  changes: changes.map(([operationId, args], number) => ({ ...createChange(operationId, args), number })),
  serverPictureIds: new Map([['1_2', 12]]),
})

test.each<
  [
    name: string,
    operationId: number,
    response: unknown,
    changes: [operationId: number, args: object][],
    expected: unknown,
  ]
>([
  [
    'sets the last status of an activity in a list',
    operationIds.activityInfosOnFloor,
    [
      { id: 3, statusId: 1 },
      { id: 4, statusId: 1 },
    ],
    [
      [operationIds.setActivityStatus, { activityId: '4', statusId: 2 }],
      [operationIds.setActivityStatus, { activityId: 4, statusId: 3 }],
    ],
    [
      { id: 3, statusId: 1 },
      { id: 4, statusId: 3 },
    ],
  ],
  [
    'combines several changes to one activity',
    operationIds.activity,
    { id: 4, statusId: 1, name: 'Hall' },
    [
      [operationIds.updateActivity, { cleaningActivity: { id: 4, statusId: 2 } }],
      [operationIds.setSpecialDone, { activityId: 4, specialDone: true }],
    ],
    { id: 4, statusId: 2, name: 'Hall', specialDone: true },
  ],
  [
    'sets and resets the values of survey objects',
    operationIds.surveyObjectsOnFloor,
    [
      { id: 7, valueData: null },
      { id: 8, valueData: { statusId: 1 } },
    ],
    [
      [operationIds.submitValues, { surveyInstanceObjectId: 7, submitData: { statusId: 2 } }],
      [operationIds.resetValues, { surveyInstanceObjectId: 8 }],
    ],
    [
      { id: 7, valueData: { statusId: 2 } },
      { id: 8, valueData: null },
    ],
  ],
  [
    'updates pictures and removes deleted ones, also by their temporary ids',
    operationIds.surveyObjectPictures,
    [
      { id: 11, name: 'a' },
      { id: 12, name: 'b' },
    ],
    [
      [operationIds.updatePicture, { galleryImageFile: { id: 11, description: 'A desk' } }],
      [operationIds.removePicture, { galleryImageFileId: '1_2' }],
    ],
    [{ id: 11, name: 'a', description: 'A desk' }],
  ],
  [
    'returns undefined if there is no response',
    operationIds.surveyObject,
    undefined,
    [[operationIds.resetValues, { surveyInstanceObjectId: 7 }]],
    undefined,
  ],
])('%s', (_name, operationId, response, changes, expected) => {
  expect(applyWaitingChanges(operationId, { surveyInstanceObjectId: 7 }, response, createQueue(...changes))).toEqual(
    expected,
  )
})

test('gives a new picture without a name a unique one, by which it can be found on the server', () => {
  const formWithEmptyName = new FormData()
  formWithEmptyName.append('fileName', '')
  for (const formData of [formWithEmptyName, new FormData()]) {
    const change = createChange(operationIds.uploadSurveyObjectPicture, { surveyInstanceObjectId: 7, formData })
    expect(fileNameOf(change)).toBe(`${change.newPictureId}.jpeg`)
  }
})

test('adds a new picture only to the list of its owner, and only if it was not refused', () => {
  const change: Change = { ...pictureUpload, number: 1 }
  const listPicturesOf = (surveyInstanceObjectId: number, refusalReason?: string, response: unknown = []) =>
    applyWaitingChanges(operationIds.surveyObjectPictures, { surveyInstanceObjectId }, response, {
      changes: [refusalReason ? { ...change, state: 'refused', refusalReason } : change],
      serverPictureIds: new Map(),
    })
  expect(listPicturesOf(7)).toEqual([{ id: pictureUpload.newPictureId, name: 'desk.jpeg' }])
  expect([listPicturesOf(8), listPicturesOf(7, 'Too large')]).toEqual([[], []])
  expect([listPicturesOf(7, undefined, null), listPicturesOf(8, undefined, null)]).toMatchObject([
    [{ name: 'desk.jpeg' }],
    null,
  ])
})
