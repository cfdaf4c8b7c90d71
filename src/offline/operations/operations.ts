/**
 * Lists the operations that also work without a network, in the same structure and with the same names as in the
 * catalogue. `declare.ts` explains the declarations.
 */
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { resolveForVersion, VersionedValue } from '../../catalogue/versions.ts'
import type { Framework } from '../../core/framework.ts'
import type { Id } from '../../core/ids.ts'
import {
  declareRead,
  declareWrite,
  idsOverQuery,
  type OfflineOperation,
  queryOverIds,
  queryParameter,
  singleArgument,
  withoutQuery,
} from './declare.ts'
import { operationIds } from './operationIds.ts'

/** A tree of operations. A `VersionedValue` is a member that differs between framework versions. */
export type OperationTree = { readonly [name: string]: OperationTree | OfflineOperation | VersionedValue<object> }

type Query = Record<string, unknown> | null | undefined
type OnSuccess = (response: unknown) => void
type Callbacks = [onSuccess?: OnSuccess, events?: RequestEvents]

/** A function whose last argument chooses between the offline data handler (true) and the server (false). */
type ReadWithPreference = (
  id: Id,
  query?: Query,
  ...more: [...Callbacks, performCallPreferredOffline?: boolean]
) => void
type ReadPictureUrl = (galleryImageFileId: Id, onSuccess: (url: string) => void) => void

const shiftFloorParameters = {
  parameters: ['cleaningWorkShiftInstanceId', 'floorId', queryParameter],
  mergedParameters: [queryParameter, 'floorId', 'cleaningWorkShiftInstanceId'],
}
const pictureParameters = idsOverQuery('galleryImageFileId')
const shiftParameters = idsOverQuery('cleaningWorkShiftInstanceId')
const activityParameters = idsOverQuery('activityId')
const surveyParameters = queryOverIds('surveyInstanceId')
const surveyFloorParameters = queryOverIds('surveyInstanceId', 'floorUid')
const surveyObjectParameters = queryOverIds('surveyInstanceObjectId')
const workspaceActivityParameters = idsOverQuery('cleaningWorkShiftInstanceId', 'workspaceId')

export const operations = {
  cleaningTeamMember: { getByCurrentUser: declareRead(operationIds.ownTeamMember, idsOverQuery()) },
  cleaningActivity: {
    get: declareRead(operationIds.activity, activityParameters),
    getStatus: declareRead(operationIds.activityStatus, activityParameters),
    setStatus: declareWrite(operationIds.setActivityStatus, idsOverQuery('activityId', 'statusId'), {
      preference: 'handlerOnly',
    }),
    setSpecialDone: declareWrite<(activityId: Id, specialDone: unknown, query?: Query, ...more: Callbacks) => void>(
      operationIds.setSpecialDone,
      idsOverQuery('activityId', 'specialDone'),
      { preference: 'handlerOnly' },
    ),
    update: declareWrite<(cleaningActivity: { id?: Id }, query?: Query, ...more: Callbacks) => void>(
      operationIds.updateActivity,
      idsOverQuery('cleaningActivity'),
      { catalogueParameters: ['cleaningActivity'] },
    ),
    workspaceGroup: { galleryImageFiles: { get: declareRead(operationIds.activityPictures, activityParameters) } },
    galleryImageFile: {
      upload: declareWrite(operationIds.uploadActivityPicture, withoutQuery('activityId', 'formData')),
    },
    getActivityGeneralInfo: new VersionedValue({
      '1.37': declareRead<(activityId: Id, workspaceId: Id, query?: Query, ...more: Callbacks) => void>(
        operationIds.activityGeneralInfo,
        idsOverQuery('activityId', 'workspaceId'),
        { preference: 'handlerOnly' },
      ),
    }),
  },
  cleaningWorkShiftInstance: {
    floor: {
      workspaces: {
        get: declareRead(operationIds.workspacesOfShift, shiftFloorParameters),
        infos: { get: declareRead(operationIds.workspaceInfosOfShift, shiftFloorParameters) },
      },
      cleaningActivities: {
        dataInfos: { get: declareRead(operationIds.activityDataInfosOnFloor, shiftFloorParameters) },
        infos: { get: declareRead(operationIds.activityInfosOnFloor, shiftFloorParameters) },
      },
    },
    workspace: {
      cleaningActivity: {
        get: new VersionedValue({
          '1.35': declareRead(operationIds.activityInWorkspace, workspaceActivityParameters),
          '2.4': declareRead(operationIds.activityInWorkspace, workspaceActivityParameters, {
            cataloguePath: ['cleaningWorkShiftInstance', 'workspace', 'cleaningActivity', 'info', 'get'],
          }),
        }),
      },
    },
    teamMember: {
      cleaningWorkShiftInstanceTeamMember: {
        info: {
          get: declareRead(
            operationIds.teamMemberInfo,
            idsOverQuery('cleaningWorkShiftInstanceId', 'currentUserTeamMemberId'),
          ),
        },
      },
    },
    cleaningActivityStatus: { get: declareRead(operationIds.activityStatuses, shiftParameters) },
    cleaningWorkShiftInstanceFloors: {
      dataInfos: {
        get: declareRead<ReadWithPreference>(operationIds.floorsOfShift, shiftParameters, {
          preference: 'chosenByCaller',
        }),
      },
    },
    cleaningActivities: {
      infos: {
        get: declareRead<ReadWithPreference>(operationIds.activityInfos, shiftParameters, {
          preference: 'chosenByCaller',
        }),
      },
    },
  },
  workspace: {
    get: declareRead(operationIds.workspace, idsOverQuery('workspaceId')),
    info: {
      get: new VersionedValue({
        '1.35': declareRead<ReadWithPreference>(operationIds.workspaceInfo, idsOverQuery('workspaceId')),
        '2.5': declareRead<ReadWithPreference>(operationIds.workspaceInfo, idsOverQuery('workspaceId'), {
          preference: 'handlerIfRequested',
        }),
      }),
    },
  },
  floor: {
    get: declareRead(operationIds.floor, idsOverQuery('floorId')),
    building: { info: { get: declareRead(operationIds.buildingOfFloor, idsOverQuery('floorId')) } },
    info: { get: declareRead(operationIds.floorInfo, idsOverQuery('floorId')) },
    workspaces: { infos: { get: declareRead(operationIds.workspacesOfFloor, idsOverQuery('floorId')) } },
    uid: { get: declareRead(operationIds.floorByUid, idsOverQuery('floorUid')) },
    graphics: { exists: { get: declareRead(operationIds.hasFloorGraphics, idsOverQuery('floorId')) } },
    componentTypesWithGraphics: {
      used: { all: { get: declareRead(operationIds.componentTypesWithGraphics, idsOverQuery('floorId')) } },
    },
    gModel: { get: declareRead(operationIds.floorModel, idsOverQuery('floorId')) },
  },
  building: {
    floors: { get: declareRead(operationIds.floorsOfBuilding, idsOverQuery('buildingId')) },
    gModel: { get: declareRead(operationIds.buildingModel, idsOverQuery('buildingId')) },
  },
  galleryImageFile: {
    get: declareRead(operationIds.picture, pictureParameters, { preference: 'handlerForNewPictures' }),
    update: declareWrite(operationIds.updatePicture, withoutQuery('galleryImageFile'), {
      preference: 'handlerForNewPictures',
    }),
    del: declareWrite(operationIds.removePicture, withoutQuery('galleryImageFileId'), {
      preference: 'handlerForNewPictures',
    }),
    data: {
      get: declareRead(operationIds.pictureFile, pictureParameters, { preference: 'handlerForNewPictures' }),
      fullUri: declareRead<ReadPictureUrl>(operationIds.pictureFileUrl, withoutQuery('galleryImageFileId'), {
        preference: 'handlerForNewPictures',
      }),
    },
    thumbnail: {
      data: {
        get: declareRead(operationIds.thumbnail, pictureParameters, { preference: 'handlerForNewPictures' }),
        fullUri: declareRead<ReadPictureUrl>(operationIds.thumbnailUrl, withoutQuery('galleryImageFileId'), {
          preference: 'handlerForNewPictures',
        }),
      },
    },
  },
  surveyInstance: {
    get: declareRead(operationIds.survey, surveyParameters),
    info: { get: declareRead(operationIds.surveyInfo, surveyParameters) },
    getQualityData: declareRead(operationIds.surveyQuality, surveyParameters, { preference: 'server' }),
    floors: { infos: { get: declareRead(operationIds.surveyFloors, surveyParameters) } },
    supplements: { objects: { infos: { get: declareRead(operationIds.supplementObjects, surveyParameters) } } },
    qualityControls: { getObjectMap: declareRead(operationIds.objectQualityControls, surveyParameters) },
    statuses: { get: declareRead(operationIds.surveyStatuses, surveyParameters) },
    notes: { get: declareRead(operationIds.surveyNotes, surveyParameters) },
    type: { get: declareRead(operationIds.surveyType, surveyParameters) },
    floor: {
      info: { get: declareRead(operationIds.surveyFloor, surveyFloorParameters) },
      objects: { infos: { get: declareRead(operationIds.surveyObjectsOnFloor, surveyFloorParameters) } },
    },
  },
  surveyInstanceObject: {
    valueData: {
      submit: declareWrite(operationIds.submitValues, withoutQuery('surveyInstanceObjectId', 'submitData')),
      reset: declareWrite(operationIds.resetValues, withoutQuery('surveyInstanceObjectId'), { preference: 'server' }),
    },
    notes: { values: { infos: { get: declareRead(operationIds.surveyObjectNotes, surveyObjectParameters) } } },
    galleryImageFiles: { get: declareRead(operationIds.surveyObjectPictures, surveyObjectParameters) },
    galleryImageFile: {
      upload: declareWrite(operationIds.uploadSurveyObjectPicture, withoutQuery('surveyInstanceObjectId', 'formData')),
    },
    info: { get: declareRead(operationIds.surveyObject, surveyObjectParameters) },
    qualityControls: { getMaxMap: declareRead(operationIds.highestQualityControls, surveyObjectParameters) },
    alternativeObject: {
      get: declareRead(operationIds.alternativeObject, surveyObjectParameters),
      change: declareWrite(operationIds.changeAlternativeObject, surveyObjectParameters),
    },
    control: declareWrite(operationIds.controlSurveyObject, surveyObjectParameters, { preference: 'server' }),
    reopen: declareWrite(operationIds.reopenSurveyObject, surveyObjectParameters, { preference: 'server' }),
  },
  surveyInstanceQualityControl: {
    update: declareWrite<(surveyInstanceObjectId: Id, qualityControl: { id?: Id }, ...more: Callbacks) => void>(
      operationIds.updateQualityControl,
      withoutQuery('surveyInstanceObjectId', 'qualityControl'),
      { preference: 'server', catalogueParameters: ['qualityControl'] },
    ),
  },
  surveyInstanceStatuses: {
    eligibleObjects: { mapped: { get: declareRead(operationIds.objectsForStatuses, singleArgument('statusIds')) } },
  },
  surveyInstanceNotes: {
    eligibleObjects: { mapped: { get: declareRead(operationIds.objectsForNotes, singleArgument('noteIds')) } },
  },
  errandType: {
    errorReport: { setupData: { get: declareRead(operationIds.errorReportSetup, singleArgument(queryParameter)) } },
  },
}

/** Returns the declaration that applies in a framework version. Undefined if the version doesn't have this member. */
export function resolveMember(
  declaration: OperationTree[string],
  framework: Framework,
): OperationTree | OfflineOperation | undefined {
  return resolveForVersion(declaration, framework) as OperationTree | OfflineOperation | undefined
}

export const isOperation = (member: OperationTree | OfflineOperation): member is OfflineOperation =>
  typeof member.id === 'number'
