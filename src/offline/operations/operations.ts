/** The operations that work without a network too, as a tree with the catalogue's names. */
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { Changes, formOf } from '../../catalogue/versions.ts'
import type { Framework } from '../../core/framework.ts'
import type { Id } from '../../core/ids.ts'
import { itself, only, overQuery, type Row, read, underQuery, write } from './row.ts'

export type Tree = { readonly [name: string]: Tree | Row | Changes<object> }

type Query = Record<string, unknown> | null | undefined
type OnSuccess = (answer: unknown) => void
type Callbacks = [onSuccess?: OnSuccess, events?: RequestEvents]

/** Called like a read of one id, with the caller's choice of the road at the end. */
type ChoosingRead = (id: Id, qParams?: Query, ...more: [...Callbacks, performCallPreferredOffline?: boolean]) => void
type Address = (galleryImageFileId: Id, onSuccess: (address: string) => void) => void

const floorOfShift = {
  parameters: ['cleaningWorkShiftInstanceId', 'floorId', 'qParams'],
  parts: ['qParams', 'floorId', 'cleaningWorkShiftInstanceId'],
}
const picture = overQuery('galleryImageFileId')
const shift = overQuery('cleaningWorkShiftInstanceId')
const activity = overQuery('activityId')
const survey = underQuery('surveyInstanceId')
const surveyFloor = underQuery('surveyInstanceId', 'floorUid')
const surveyObject = underQuery('surveyInstanceObjectId')

const workspaceActivity = overQuery('cleaningWorkShiftInstanceId', 'workspaceId')

export const operations = {
  cleaningTeamMember: { getByCurrentUser: read(111, overQuery()) },
  cleaningActivity: {
    get: read(110, activity),
    getStatus: read(117, activity),
    setStatus: write(114, overQuery('activityId', 'statusId'), { prefers: 'handler' }),
    setSpecialDone: write<(activityId: Id, specialDone: unknown, qParams?: Query, ...more: Callbacks) => void>(
      128,
      overQuery('activityId', 'specialDone'),
      { prefers: 'handler' },
    ),
    update: write<(cleaningActivity: { id?: Id }, qParams?: Query, ...more: Callbacks) => void>(
      116,
      overQuery('cleaningActivity'),
      { serverTakes: ['cleaningActivity'] },
    ),
    workspaceGroup: { galleryImageFiles: { get: read(118, activity) } },
    galleryImageFile: { upload: write(119, only('activityId', 'formData')) },
    getActivityGeneralInfo: new Changes({
      '1.37': read<(activityId: Id, workspaceId: Id, qParams?: Query, ...more: Callbacks) => void>(
        166,
        overQuery('activityId', 'workspaceId'),
        { prefers: 'handler' },
      ),
    }),
  },
  cleaningWorkShiftInstance: {
    floor: {
      workspaces: { get: read(122, floorOfShift), infos: { get: read(106, floorOfShift) } },
      cleaningActivities: { dataInfos: { get: read(107, floorOfShift) }, infos: { get: read(108, floorOfShift) } },
    },
    workspace: {
      cleaningActivity: {
        get: new Changes({
          '1.35': read(109, workspaceActivity),
          '2.4': read(109, workspaceActivity, {
            serverPath: ['cleaningWorkShiftInstance', 'workspace', 'cleaningActivity', 'info', 'get'],
          }),
        }),
      },
    },
    teamMember: {
      cleaningWorkShiftInstanceTeamMember: {
        info: { get: read(112, overQuery('cleaningWorkShiftInstanceId', 'currentUserTeamMemberId')) },
      },
    },
    cleaningActivityStatus: { get: read(113, shift) },
    cleaningWorkShiftInstanceFloors: {
      dataInfos: { get: read<ChoosingRead>(126, shift, { prefers: 'asCallerSays' }) },
    },
    cleaningActivities: { infos: { get: read<ChoosingRead>(127, shift, { prefers: 'asCallerSays' }) } },
  },
  workspace: {
    get: read(121, overQuery('workspaceId')),
    info: {
      get: new Changes({
        '1.35': read<ChoosingRead>(115, overQuery('workspaceId')),
        '2.5': read<ChoosingRead>(115, overQuery('workspaceId'), { prefers: 'handlerIfAsked' }),
      }),
    },
  },
  floor: {
    get: read(102, overQuery('floorId')),
    building: { info: { get: read(101, overQuery('floorId')) } },
    info: { get: read(103, overQuery('floorId')) },
    workspaces: { infos: { get: read(105, overQuery('floorId')) } },
    uid: { get: read(156, overQuery('floorUid')) },
    graphics: { exists: { get: read(157, overQuery('floorId')) } },
    componentTypesWithGraphics: { used: { all: { get: read(158, overQuery('floorId')) } } },
    gModel: { get: read(161, overQuery('floorId')) },
  },
  building: {
    floors: { get: read(104, overQuery('buildingId')) },
    gModel: { get: read(160, overQuery('buildingId')) },
  },
  galleryImageFile: {
    get: read(125, picture, { prefers: 'byId' }),
    update: write(164, only('galleryImageFile'), { prefers: 'byId' }),
    del: write(120, only('galleryImageFileId'), { prefers: 'byId' }),
    data: {
      get: read(163, picture, { prefers: 'byId' }),
      fullUri: read<Address>(124, only('galleryImageFileId'), { prefers: 'byId' }),
    },
    thumbnail: {
      data: {
        get: read(162, picture, { prefers: 'byId' }),
        fullUri: read<Address>(123, only('galleryImageFileId'), { prefers: 'byId' }),
      },
    },
  },
  surveyInstance: {
    get: read(129, survey),
    info: { get: read(130, survey) },
    getQualityData: read(131, survey, { prefers: 'server' }),
    floors: { infos: { get: read(132, survey) } },
    supplements: { objects: { infos: { get: read(133, survey) } } },
    qualityControls: { getObjectMap: read(146, survey) },
    statuses: { get: read(150, survey) },
    notes: { get: read(152, survey) },
    type: { get: read(154, survey) },
    floor: { info: { get: read(153, surveyFloor) }, objects: { infos: { get: read(155, surveyFloor) } } },
  },
  surveyInstanceObject: {
    valueData: {
      submit: write(134, only('surveyInstanceObjectId', 'submitData')),
      reset: write(140, only('surveyInstanceObjectId'), { prefers: 'server' }),
    },
    notes: { values: { infos: { get: read(135, surveyObject) } } },
    galleryImageFiles: { get: read(136, surveyObject) },
    galleryImageFile: { upload: write(137, only('surveyInstanceObjectId', 'formData')) },
    info: { get: read(139, surveyObject) },
    qualityControls: { getMaxMap: read(143, surveyObject) },
    alternativeObject: { get: read(144, surveyObject), change: write(145, surveyObject) },
    control: write(147, surveyObject, { prefers: 'server' }),
    reopen: write(148, surveyObject, { prefers: 'server' }),
  },
  surveyInstanceQualityControl: {
    update: write<(surveyInstanceObjectId: Id, qualityControl: { id?: Id }, ...more: Callbacks) => void>(
      149,
      only('surveyInstanceObjectId', 'qualityControl'),
      { prefers: 'server', serverTakes: ['qualityControl'] },
    ),
  },
  surveyInstanceStatuses: { eligibleObjects: { mapped: { get: read(151, itself('statusIds')) } } },
  surveyInstanceNotes: { eligibleObjects: { mapped: { get: read(159, itself('noteIds')) } } },
  errandType: { errorReport: { setupData: { get: read(165, itself('qParams')) } } },
}

/** What stands at a place of the tree in this framework version; undefined where there is nothing. */
export function operationForm(declared: Tree[string], framework: Framework): Tree | Row | undefined {
  return formOf(declared, framework) as Tree | Row | undefined
}

export const isRow = (form: Tree | Row | undefined): form is Row => typeof form?.CBID === 'number'
