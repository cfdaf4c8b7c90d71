/** The operations that work without a network too, as a tree with the catalogue's names. */
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { Changes, formOf } from '../../catalogue/versions.ts'
import type { Framework } from '../../core/framework.ts'
import type { Id } from '../../core/ids.ts'
import { cbids } from './cbids.ts'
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
  cleaningTeamMember: { getByCurrentUser: read(cbids.ownTeamMember, overQuery()) },
  cleaningActivity: {
    get: read(cbids.activity, activity),
    getStatus: read(cbids.activityStatus, activity),
    setStatus: write(cbids.setActivityStatus, overQuery('activityId', 'statusId'), { prefers: 'handler' }),
    setSpecialDone: write<(activityId: Id, specialDone: unknown, qParams?: Query, ...more: Callbacks) => void>(
      cbids.setSpecialDone,
      overQuery('activityId', 'specialDone'),
      { prefers: 'handler' },
    ),
    update: write<(cleaningActivity: { id?: Id }, qParams?: Query, ...more: Callbacks) => void>(
      cbids.updateActivity,
      overQuery('cleaningActivity'),
      { serverTakes: ['cleaningActivity'] },
    ),
    workspaceGroup: { galleryImageFiles: { get: read(cbids.activityPictures, activity) } },
    galleryImageFile: { upload: write(cbids.uploadActivityPicture, only('activityId', 'formData')) },
    getActivityGeneralInfo: new Changes({
      '1.37': read<(activityId: Id, workspaceId: Id, qParams?: Query, ...more: Callbacks) => void>(
        cbids.activityGeneralInfo,
        overQuery('activityId', 'workspaceId'),
        { prefers: 'handler' },
      ),
    }),
  },
  cleaningWorkShiftInstance: {
    floor: {
      workspaces: {
        get: read(cbids.workspacesOfShift, floorOfShift),
        infos: { get: read(cbids.workspaceInfosOfShift, floorOfShift) },
      },
      cleaningActivities: {
        dataInfos: { get: read(cbids.activityDataInfosOnFloor, floorOfShift) },
        infos: { get: read(cbids.activityInfosOnFloor, floorOfShift) },
      },
    },
    workspace: {
      cleaningActivity: {
        get: new Changes({
          '1.35': read(cbids.activityInWorkspace, workspaceActivity),
          '2.4': read(cbids.activityInWorkspace, workspaceActivity, {
            serverPath: ['cleaningWorkShiftInstance', 'workspace', 'cleaningActivity', 'info', 'get'],
          }),
        }),
      },
    },
    teamMember: {
      cleaningWorkShiftInstanceTeamMember: {
        info: { get: read(cbids.teamMemberInfo, overQuery('cleaningWorkShiftInstanceId', 'currentUserTeamMemberId')) },
      },
    },
    cleaningActivityStatus: { get: read(cbids.activityStatuses, shift) },
    cleaningWorkShiftInstanceFloors: {
      dataInfos: { get: read<ChoosingRead>(cbids.floorsOfShift, shift, { prefers: 'asCallerSays' }) },
    },
    cleaningActivities: { infos: { get: read<ChoosingRead>(cbids.activityInfos, shift, { prefers: 'asCallerSays' }) } },
  },
  workspace: {
    get: read(cbids.workspace, overQuery('workspaceId')),
    info: {
      get: new Changes({
        '1.35': read<ChoosingRead>(cbids.workspaceInfo, overQuery('workspaceId')),
        '2.5': read<ChoosingRead>(cbids.workspaceInfo, overQuery('workspaceId'), { prefers: 'handlerIfAsked' }),
      }),
    },
  },
  floor: {
    get: read(cbids.floor, overQuery('floorId')),
    building: { info: { get: read(cbids.buildingOfFloor, overQuery('floorId')) } },
    info: { get: read(cbids.floorInfo, overQuery('floorId')) },
    workspaces: { infos: { get: read(cbids.workspacesOfFloor, overQuery('floorId')) } },
    uid: { get: read(cbids.floorByUid, overQuery('floorUid')) },
    graphics: { exists: { get: read(cbids.hasFloorGraphics, overQuery('floorId')) } },
    componentTypesWithGraphics: {
      used: { all: { get: read(cbids.componentTypesWithGraphics, overQuery('floorId')) } },
    },
    gModel: { get: read(cbids.floorModel, overQuery('floorId')) },
  },
  building: {
    floors: { get: read(cbids.floorsOfBuilding, overQuery('buildingId')) },
    gModel: { get: read(cbids.buildingModel, overQuery('buildingId')) },
  },
  galleryImageFile: {
    get: read(cbids.picture, picture, { prefers: 'byId' }),
    update: write(cbids.updatePicture, only('galleryImageFile'), { prefers: 'byId' }),
    del: write(cbids.removePicture, only('galleryImageFileId'), { prefers: 'byId' }),
    data: {
      get: read(cbids.pictureFile, picture, { prefers: 'byId' }),
      fullUri: read<Address>(cbids.pictureFileAddress, only('galleryImageFileId'), { prefers: 'byId' }),
    },
    thumbnail: {
      data: {
        get: read(cbids.thumbnail, picture, { prefers: 'byId' }),
        fullUri: read<Address>(cbids.thumbnailAddress, only('galleryImageFileId'), { prefers: 'byId' }),
      },
    },
  },
  surveyInstance: {
    get: read(cbids.survey, survey),
    info: { get: read(cbids.surveyInfo, survey) },
    getQualityData: read(cbids.surveyQuality, survey, { prefers: 'server' }),
    floors: { infos: { get: read(cbids.surveyFloors, survey) } },
    supplements: { objects: { infos: { get: read(cbids.supplementObjects, survey) } } },
    qualityControls: { getObjectMap: read(cbids.objectQualityControls, survey) },
    statuses: { get: read(cbids.surveyStatuses, survey) },
    notes: { get: read(cbids.surveyNotes, survey) },
    type: { get: read(cbids.surveyType, survey) },
    floor: {
      info: { get: read(cbids.surveyFloor, surveyFloor) },
      objects: { infos: { get: read(cbids.surveyObjectsOnFloor, surveyFloor) } },
    },
  },
  surveyInstanceObject: {
    valueData: {
      submit: write(cbids.submitValues, only('surveyInstanceObjectId', 'submitData')),
      reset: write(cbids.resetValues, only('surveyInstanceObjectId'), { prefers: 'server' }),
    },
    notes: { values: { infos: { get: read(cbids.surveyObjectNotes, surveyObject) } } },
    galleryImageFiles: { get: read(cbids.surveyObjectPictures, surveyObject) },
    galleryImageFile: { upload: write(cbids.uploadSurveyObjectPicture, only('surveyInstanceObjectId', 'formData')) },
    info: { get: read(cbids.surveyObject, surveyObject) },
    qualityControls: { getMaxMap: read(cbids.highestQualityControls, surveyObject) },
    alternativeObject: {
      get: read(cbids.alternativeObject, surveyObject),
      change: write(cbids.changeAlternativeObject, surveyObject),
    },
    control: write(cbids.controlSurveyObject, surveyObject, { prefers: 'server' }),
    reopen: write(cbids.reopenSurveyObject, surveyObject, { prefers: 'server' }),
  },
  surveyInstanceQualityControl: {
    update: write<(surveyInstanceObjectId: Id, qualityControl: { id?: Id }, ...more: Callbacks) => void>(
      cbids.updateQualityControl,
      only('surveyInstanceObjectId', 'qualityControl'),
      { prefers: 'server', serverTakes: ['qualityControl'] },
    ),
  },
  surveyInstanceStatuses: { eligibleObjects: { mapped: { get: read(cbids.objectsForStatuses, itself('statusIds')) } } },
  surveyInstanceNotes: { eligibleObjects: { mapped: { get: read(cbids.objectsForNotes, itself('noteIds')) } } },
  errandType: { errorReport: { setupData: { get: read(cbids.errorReportSetup, itself('qParams')) } } },
}

/** What stands at a place of the tree in this framework version; undefined where there is nothing. */
export function operationForm(declared: Tree[string], framework: Framework): Tree | Row | undefined {
  return formOf(declared, framework) as Tree | Row | undefined
}

export const isRow = (form: Tree | Row | undefined): form is Row => typeof form?.CBID === 'number'
