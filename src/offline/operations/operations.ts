/**
 * Lists the operations that also work without a network, in the same structure and with the same names as in the
 * catalogue. `declare.ts` explains the declarations.
 */
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { resolveForVersion, VersionedValue } from '../../catalogue/versions.ts'
import type { Framework } from '../../core/framework.ts'
import type { Id } from '../../core/ids.ts'
import { cbids } from './cbids.ts'
import {
  declareRead,
  declareWrite,
  idsOverQuery,
  type OfflineOperation,
  queryOverIds,
  singleArgument,
  withoutQuery,
} from './declare.ts'

/** A tree of operations. A `VersionedValue` is a member that differs between framework versions. */
export type OperationTree = { readonly [name: string]: OperationTree | OfflineOperation | VersionedValue<object> }

type Query = Record<string, unknown> | null | undefined
type OnSuccess = (response: unknown) => void
type Callbacks = [onSuccess?: OnSuccess, events?: RequestEvents]

/** A function whose last argument chooses between the offline data handler (true) and the server (false). */
type ReadWithPreference = (
  id: Id,
  qParams?: Query,
  ...more: [...Callbacks, performCallPreferredOffline?: boolean]
) => void
type ReadPictureUrl = (galleryImageFileId: Id, onSuccess: (url: string) => void) => void

const shiftFloorParameters = {
  parameters: ['cleaningWorkShiftInstanceId', 'floorId', 'qParams'],
  mergedParameters: ['qParams', 'floorId', 'cleaningWorkShiftInstanceId'],
}
const pictureParameters = idsOverQuery('galleryImageFileId')
const shiftParameters = idsOverQuery('cleaningWorkShiftInstanceId')
const activityParameters = idsOverQuery('activityId')
const surveyParameters = queryOverIds('surveyInstanceId')
const surveyFloorParameters = queryOverIds('surveyInstanceId', 'floorUid')
const surveyObjectParameters = queryOverIds('surveyInstanceObjectId')
const workspaceActivityParameters = idsOverQuery('cleaningWorkShiftInstanceId', 'workspaceId')

export const operations = {
  cleaningTeamMember: { getByCurrentUser: declareRead(cbids.ownTeamMember, idsOverQuery()) },
  cleaningActivity: {
    get: declareRead(cbids.activity, activityParameters),
    getStatus: declareRead(cbids.activityStatus, activityParameters),
    setStatus: declareWrite(cbids.setActivityStatus, idsOverQuery('activityId', 'statusId'), {
      preference: 'handlerOnly',
    }),
    setSpecialDone: declareWrite<(activityId: Id, specialDone: unknown, qParams?: Query, ...more: Callbacks) => void>(
      cbids.setSpecialDone,
      idsOverQuery('activityId', 'specialDone'),
      { preference: 'handlerOnly' },
    ),
    update: declareWrite<(cleaningActivity: { id?: Id }, qParams?: Query, ...more: Callbacks) => void>(
      cbids.updateActivity,
      idsOverQuery('cleaningActivity'),
      { catalogueParameters: ['cleaningActivity'] },
    ),
    workspaceGroup: { galleryImageFiles: { get: declareRead(cbids.activityPictures, activityParameters) } },
    galleryImageFile: { upload: declareWrite(cbids.uploadActivityPicture, withoutQuery('activityId', 'formData')) },
    getActivityGeneralInfo: new VersionedValue({
      '1.37': declareRead<(activityId: Id, workspaceId: Id, qParams?: Query, ...more: Callbacks) => void>(
        cbids.activityGeneralInfo,
        idsOverQuery('activityId', 'workspaceId'),
        { preference: 'handlerOnly' },
      ),
    }),
  },
  cleaningWorkShiftInstance: {
    floor: {
      workspaces: {
        get: declareRead(cbids.workspacesOfShift, shiftFloorParameters),
        infos: { get: declareRead(cbids.workspaceInfosOfShift, shiftFloorParameters) },
      },
      cleaningActivities: {
        dataInfos: { get: declareRead(cbids.activityDataInfosOnFloor, shiftFloorParameters) },
        infos: { get: declareRead(cbids.activityInfosOnFloor, shiftFloorParameters) },
      },
    },
    workspace: {
      cleaningActivity: {
        get: new VersionedValue({
          '1.35': declareRead(cbids.activityInWorkspace, workspaceActivityParameters),
          '2.4': declareRead(cbids.activityInWorkspace, workspaceActivityParameters, {
            cataloguePath: ['cleaningWorkShiftInstance', 'workspace', 'cleaningActivity', 'info', 'get'],
          }),
        }),
      },
    },
    teamMember: {
      cleaningWorkShiftInstanceTeamMember: {
        info: {
          get: declareRead(
            cbids.teamMemberInfo,
            idsOverQuery('cleaningWorkShiftInstanceId', 'currentUserTeamMemberId'),
          ),
        },
      },
    },
    cleaningActivityStatus: { get: declareRead(cbids.activityStatuses, shiftParameters) },
    cleaningWorkShiftInstanceFloors: {
      dataInfos: {
        get: declareRead<ReadWithPreference>(cbids.floorsOfShift, shiftParameters, { preference: 'chosenByCaller' }),
      },
    },
    cleaningActivities: {
      infos: {
        get: declareRead<ReadWithPreference>(cbids.activityInfos, shiftParameters, { preference: 'chosenByCaller' }),
      },
    },
  },
  workspace: {
    get: declareRead(cbids.workspace, idsOverQuery('workspaceId')),
    info: {
      get: new VersionedValue({
        '1.35': declareRead<ReadWithPreference>(cbids.workspaceInfo, idsOverQuery('workspaceId')),
        '2.5': declareRead<ReadWithPreference>(cbids.workspaceInfo, idsOverQuery('workspaceId'), {
          preference: 'handlerIfRequested',
        }),
      }),
    },
  },
  floor: {
    get: declareRead(cbids.floor, idsOverQuery('floorId')),
    building: { info: { get: declareRead(cbids.buildingOfFloor, idsOverQuery('floorId')) } },
    info: { get: declareRead(cbids.floorInfo, idsOverQuery('floorId')) },
    workspaces: { infos: { get: declareRead(cbids.workspacesOfFloor, idsOverQuery('floorId')) } },
    uid: { get: declareRead(cbids.floorByUid, idsOverQuery('floorUid')) },
    graphics: { exists: { get: declareRead(cbids.hasFloorGraphics, idsOverQuery('floorId')) } },
    componentTypesWithGraphics: {
      used: { all: { get: declareRead(cbids.componentTypesWithGraphics, idsOverQuery('floorId')) } },
    },
    gModel: { get: declareRead(cbids.floorModel, idsOverQuery('floorId')) },
  },
  building: {
    floors: { get: declareRead(cbids.floorsOfBuilding, idsOverQuery('buildingId')) },
    gModel: { get: declareRead(cbids.buildingModel, idsOverQuery('buildingId')) },
  },
  galleryImageFile: {
    get: declareRead(cbids.picture, pictureParameters, { preference: 'handlerForNewPictures' }),
    update: declareWrite(cbids.updatePicture, withoutQuery('galleryImageFile'), {
      preference: 'handlerForNewPictures',
    }),
    del: declareWrite(cbids.removePicture, withoutQuery('galleryImageFileId'), { preference: 'handlerForNewPictures' }),
    data: {
      get: declareRead(cbids.pictureFile, pictureParameters, { preference: 'handlerForNewPictures' }),
      fullUri: declareRead<ReadPictureUrl>(cbids.pictureFileUrl, withoutQuery('galleryImageFileId'), {
        preference: 'handlerForNewPictures',
      }),
    },
    thumbnail: {
      data: {
        get: declareRead(cbids.thumbnail, pictureParameters, { preference: 'handlerForNewPictures' }),
        fullUri: declareRead<ReadPictureUrl>(cbids.thumbnailUrl, withoutQuery('galleryImageFileId'), {
          preference: 'handlerForNewPictures',
        }),
      },
    },
  },
  surveyInstance: {
    get: declareRead(cbids.survey, surveyParameters),
    info: { get: declareRead(cbids.surveyInfo, surveyParameters) },
    getQualityData: declareRead(cbids.surveyQuality, surveyParameters, { preference: 'server' }),
    floors: { infos: { get: declareRead(cbids.surveyFloors, surveyParameters) } },
    supplements: { objects: { infos: { get: declareRead(cbids.supplementObjects, surveyParameters) } } },
    qualityControls: { getObjectMap: declareRead(cbids.objectQualityControls, surveyParameters) },
    statuses: { get: declareRead(cbids.surveyStatuses, surveyParameters) },
    notes: { get: declareRead(cbids.surveyNotes, surveyParameters) },
    type: { get: declareRead(cbids.surveyType, surveyParameters) },
    floor: {
      info: { get: declareRead(cbids.surveyFloor, surveyFloorParameters) },
      objects: { infos: { get: declareRead(cbids.surveyObjectsOnFloor, surveyFloorParameters) } },
    },
  },
  surveyInstanceObject: {
    valueData: {
      submit: declareWrite(cbids.submitValues, withoutQuery('surveyInstanceObjectId', 'submitData')),
      reset: declareWrite(cbids.resetValues, withoutQuery('surveyInstanceObjectId'), { preference: 'server' }),
    },
    notes: { values: { infos: { get: declareRead(cbids.surveyObjectNotes, surveyObjectParameters) } } },
    galleryImageFiles: { get: declareRead(cbids.surveyObjectPictures, surveyObjectParameters) },
    galleryImageFile: {
      upload: declareWrite(cbids.uploadSurveyObjectPicture, withoutQuery('surveyInstanceObjectId', 'formData')),
    },
    info: { get: declareRead(cbids.surveyObject, surveyObjectParameters) },
    qualityControls: { getMaxMap: declareRead(cbids.highestQualityControls, surveyObjectParameters) },
    alternativeObject: {
      get: declareRead(cbids.alternativeObject, surveyObjectParameters),
      change: declareWrite(cbids.changeAlternativeObject, surveyObjectParameters),
    },
    control: declareWrite(cbids.controlSurveyObject, surveyObjectParameters, { preference: 'server' }),
    reopen: declareWrite(cbids.reopenSurveyObject, surveyObjectParameters, { preference: 'server' }),
  },
  surveyInstanceQualityControl: {
    update: declareWrite<(surveyInstanceObjectId: Id, qualityControl: { id?: Id }, ...more: Callbacks) => void>(
      cbids.updateQualityControl,
      withoutQuery('surveyInstanceObjectId', 'qualityControl'),
      { preference: 'server', catalogueParameters: ['qualityControl'] },
    ),
  },
  surveyInstanceStatuses: {
    eligibleObjects: { mapped: { get: declareRead(cbids.objectsForStatuses, singleArgument('statusIds')) } },
  },
  surveyInstanceNotes: {
    eligibleObjects: { mapped: { get: declareRead(cbids.objectsForNotes, singleArgument('noteIds')) } },
  },
  errandType: { errorReport: { setupData: { get: declareRead(cbids.errorReportSetup, singleArgument('qParams')) } } },
}

/** Returns the declaration that applies in a framework version. Undefined if the version doesn't have this member. */
export function resolveMember(
  declaration: OperationTree[string],
  framework: Framework,
): OperationTree | OfflineOperation | undefined {
  return resolveForVersion(declaration, framework) as OperationTree | OfflineOperation | undefined
}

export const isOperation = (member: OperationTree | OfflineOperation): member is OfflineOperation =>
  typeof member.CBID === 'number'
