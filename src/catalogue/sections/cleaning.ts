/**
 * Operations on cleaning shifts with their teams, floors and activities. The older operations, for frameworks 1.16 to
 * 1.21, are at the end of the file.
 */
import type { Id } from '../../core/ids.ts'
import {
  byVersion,
  httpGet,
  httpPost,
  httpPut,
  httpPutRecord,
  ignoredArgument,
  jsonBody,
  type Parameter,
  query,
  queryUnlessEmpty,
  type Resource,
  since,
  withLongTimeout,
} from '../declare.ts'
import type { GalleryImageFile } from '../records.ts'
import { errandCreation, galleryImages, infos } from './shared.ts'

export const cleaningWorkShift = since('1.21', {
  path: '/rest/v1/cleaningworkshift/{cleaningWorkShiftId}',
  get: httpGet(),
})

/** A record that assigns a member of the team to a work shift. */
const teamMemberLink = {
  path: '/cleaningworkshiftinstanceteammember',
  info: { path: '/info', get: httpGet() },
} satisfies Resource

export const cleaningWorkShiftInstance = since('1.21', {
  path: '/rest/v1/cleaningworkshiftinstance[/{cleaningWorkShiftInstanceId}]',
  get: httpGet(),
  info: since('1.37', { path: '/info', get: httpGet() }),
  /** The shift's data for offline use. */
  cache: {
    path: '/cache',
    get: httpGet(),
    sync: withLongTimeout(httpPost('/sync', jsonBody, ignoredArgument)),
    getLightSync: since('1.22', httpGet('/lightsync', query)),
  },
  cleaningWorkShiftInstanceTeamMembers: { path: '/cleaningworkshiftinstanceteammember', infos },
  cleaningActivities: { path: '/activity', get: httpGet(), infos },
  cleaningActivityStatus: { path: '/status', get: httpGet() },
  teamMember: {
    path: '/teammember/{teamMemberId}',
    login: httpPost('/login', query),
    logout: httpPost('/logout', query),
    cleaningWorkShiftInstanceTeamMember: teamMemberLink,
  },
  cleaningWorkShiftInstanceTeamMember: {
    path: '/rest/v1/cleaningworkshiftinstance/cleaningworkshiftinstanceteammember/{teamMemberLinkId}',
    info: { path: '/info', get: httpGet() },
  },
  teamMembers: { path: '/teammember', get: httpGet(), set: httpPut(jsonBody), assignSelf: httpPut('/self') },
  team: { path: '/team', teamMembers: { path: '/teammember', get: httpGet() } },
  floors: { path: '/floor', infos },
  cleaningWorkShiftInstanceFloors: {
    path: '/cleaningworkshiftinstancefloor',
    dataInfos: { path: '/datainfo', get: httpGet() },
  },
  floor: {
    path: '/floor/{floorId}',
    workspaces: {
      path: '/workspace',
      get: httpGet(),
      infos: { path: '/info', get: byVersion({ '1.21': httpGet(), '2.4': httpPost(query) }) },
    },
    cleaningActivities: { path: '/activity', infos, dataInfos: { path: '/datainfo', get: httpGet() } },
  },
  workspace: {
    path: '/workspace/{workspaceId}',
    cleaningActivity: { path: '/activity', get: httpGet(), info: { path: '/info', get: httpGet() } },
  },
  errand: errandCreation,
})

export const cleaningWorkShiftInstances = since('1.21', {
  path: '/rest/v1/cleaningworkshiftinstance',
  get: httpGet(),
  infos,
})

export const cleaningTeamMember = since('1.21', {
  path: '/rest/v1/cleaningteammember[/{cleaningTeamMemberId}]',
  getByCurrentUser: httpGet('/rest/v1/cleaningteammember/user', query),
})

const searchableInfo = {
  path: '/info',
  getProjectionBySearchObject: httpPost('/projection', jsonBody, queryUnlessEmpty),
  getBySearchObject: httpPost('/search', jsonBody, queryUnlessEmpty),
} satisfies Resource

export const cleaningTeam = since('2.1', {
  path: '/rest/v1/cleaningteam(/{cleaningTeamId})',
  get: httpGet(),
  teamMembers: {
    path: '/teammember',
    workers: { path: '/worker', get: httpGet(), info: searchableInfo },
    leaders: { path: '/leader', get: httpGet(), info: searchableInfo },
    not: { path: '/not', workers: { path: '/worker', get: httpGet() }, leaders: { path: '/leader', get: httpGet() } },
  },
})

export const cleaningActivity = since('1.21', {
  path: '/rest/v1/cleaningactivity/{cleaningActivityId}',
  get: httpGet(),
  update: httpPutRecord(),
  getStatus: httpGet('/status', query),
  setStatus: httpPut('/status', jsonBody, query),
  ...galleryImages,
  workspaceGroup: {
    path: '/workspacegroup',
    galleryImageFiles: { path: '/galleryimagefile', get: httpGet<GalleryImageFile[]>() },
  },
})

// The older operations on cleaning shifts, which only exist in frameworks 1.16 to 1.21

/**
 * Declares an operation that sends the shift's id in the path and also as the body. The operation ignores the two
 * arguments after the id. These are the caller's callbacks, which therefore never run.
 */
function httpPutWithoutCallbacks<const Path extends `/${string}`>(path: Path) {
  return httpPut(path, idInPathAndBody, ignoredArgument, ignoredArgument)
}

const idInPathAndBody: Parameter<[id: Id]> & { setsPathId: true } = {
  setsPathId: true,
  addTo(request, argument) {
    request.pathIds.push(argument)
    request.body = argument
  },
}

export const cleaningShift = byVersion({
  '1.19': { path: '/rest/v1/cleaningshift[/{cleaningShiftId}]', get: httpGet() },
  '1.22': undefined,
})

export const cleaningShiftInstance = byVersion({
  '1.16': {
    path: byVersion({
      '1.16': '/rest/v1/cleaningshiftinstance/{cleaningShiftInstanceId}',
      '1.19': '/rest/v1/cleaningshiftinstance[/{cleaningShiftInstanceId}]',
    }),
    get: httpGet(),
    info: { path: '/info', get: httpGet() },
    startShift: byVersion({ '1.16': httpPutWithoutCallbacks('/startShift'), '1.19': httpPut('/startShift', jsonBody) }),
    endShift: byVersion({ '1.16': httpPutWithoutCallbacks('/endShift'), '1.19': httpPut('/endShift', jsonBody) }),
    getByUserName: byVersion({ '1.16': httpGet('/username/{username}', query), '1.19': undefined }),
    addUser: since('1.19', httpPut('/shift/addWorker/{userId}', jsonBody)),
    floor: { path: '/floor/{floorUid}', info: { path: '/info', get: httpGet() } },
    buildings: { path: '/building', get: httpGet() },
    floors: { path: '/floor', infos },
    workspaces: { path: '/workspace', get: httpGet(ignoredArgument, query) },
    username: since('1.19', { path: '/username/{usernameId}', assign: httpPost('/assign', jsonBody) }),
    assigned: since('1.19', { path: '/assigned', get: httpGet() }),
  },
  '1.22': undefined,
})

export const cleaningShiftInstances = byVersion({
  '1.16': {
    path: '/rest/v1/cleaningshiftinstance',
    infos: { ...infos, unassigned: since('1.19', { path: '/unassigned', get: httpGet() }) },
  },
  '1.22': undefined,
})

export const cleaningShiftFloorInstance = byVersion({
  '1.16': {
    path: '/rest/v1/cleaningshiftinstancefloor/{cleaningShiftFloorInstanceId}',
    get: httpGet(),
    uid: {
      path: '/rest/v1/cleaningshiftinstancefloor/uid/{cleaningShiftFloorInstanceUid}',
      get: httpGet(),
      cleaningShiftWorkspaceInstances: { path: '/workspace', get: httpGet() },
      cleaningShiftWorkspaceInstanceInfos: { path: '/workspace/info', get: httpGet() },
      cleaningShiftWorkspaceInstanceInfo: { path: '/workspace/{workspaceId}/info', get: httpGet() },
    },
  },
  '1.22': undefined,
})

export const cleaningShiftWorkspaceInstance = byVersion({
  '1.16': {
    path: byVersion({
      '1.16': '/rest/v1/cleaningshiftinstanceworkspace/{cleaningShiftWorkspaceInstanceId}',
      '1.18': '/rest/v1/cleaningshiftinstanceworkspace(/{cleaningShiftWorkspaceInstanceId})',
    }),
    get: httpGet(),
    update: httpPutRecord(),
    notCleanedDescription: since('1.18', { path: '/notcleaneddescription', add: httpPut(jsonBody) }),
    workspaceCleaningComment: since('1.18', { path: '/workspacecleaningcomment', add: httpPut(jsonBody) }),
  },
  '1.22': undefined,
})

export const cleaningShiftInstanceUsername = byVersion({
  '1.19': {
    path: '/rest/v1/cleaningshiftinstanceusername(/{cleaningShiftInstanceUsernameId})',
    get: httpGet(),
    byUsername: { path: '/rest/v1/cleaningshiftinstanceusername/username/{username}', get: httpGet() },
    cleaningShiftInstances: { path: '/cleaningShiftInstances', get: httpGet() },
  },
  '1.22': undefined,
})

export const cleaningShiftInstanceUsernames = byVersion({
  '1.19': { path: '/rest/v1/cleaningshiftinstanceusername/all', get: httpGet() },
  '1.22': undefined,
})
