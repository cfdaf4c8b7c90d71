/** Cleaning: work shifts with their teams, floors and activities, and, up to framework 1.21, the older shifts. */
import type { Id } from '../../core/ids.ts'
import {
  type Argument,
  body,
  changes,
  filledQuery,
  post,
  put,
  query,
  read,
  type Section,
  save,
  since,
  takesLong,
  unused,
} from '../declare.ts'
import type { GalleryImageFile } from '../records.ts'
import { createdErrands, galleryImages, infos } from './shared.ts'

export const cleaningWorkShift = since('1.21', {
  path: '/rest/v1/cleaningworkshift/{cleaningWorkShiftId}',
  get: read(),
})

/** The link between a shift and a member of its team. */
const teamMemberLink = {
  path: '/cleaningworkshiftinstanceteammember',
  info: { path: '/info', get: read() },
} satisfies Section

export const cleaningWorkShiftInstance = since('1.21', {
  path: '/rest/v1/cleaningworkshiftinstance[/{cleaningWorkShiftInstanceId}]',
  get: read(),
  info: since('1.37', { path: '/info', get: read() }),
  /** For work without a network. */
  cache: {
    path: '/cache',
    get: read(),
    sync: takesLong(post('/sync', body, unused)),
    getLightSync: since('1.22', read('/lightsync', query)),
  },
  cleaningWorkShiftInstanceTeamMembers: { path: '/cleaningworkshiftinstanceteammember', infos },
  cleaningActivities: { path: '/activity', get: read(), infos },
  cleaningActivityStatus: { path: '/status', get: read() },
  teamMember: {
    path: '/teammember/{teamMemberId}',
    login: post('/login', query),
    logout: post('/logout', query),
    cleaningWorkShiftInstanceTeamMember: teamMemberLink,
  },
  cleaningWorkShiftInstanceTeamMember: {
    path: '/rest/v1/cleaningworkshiftinstance/cleaningworkshiftinstanceteammember/{teamMemberLinkId}',
    info: { path: '/info', get: read() },
  },
  teamMembers: { path: '/teammember', get: read(), set: put(body), assignSelf: put('/self') },
  team: { path: '/team', teamMembers: { path: '/teammember', get: read() } },
  floors: { path: '/floor', infos },
  cleaningWorkShiftInstanceFloors: {
    path: '/cleaningworkshiftinstancefloor',
    dataInfos: { path: '/datainfo', get: read() },
  },
  floor: {
    path: '/floor/{floorId}',
    workspaces: {
      path: '/workspace',
      get: read(),
      infos: { path: '/info', get: changes({ '1.21': read(), '2.4': post(query) }) },
    },
    cleaningActivities: { path: '/activity', infos, dataInfos: { path: '/datainfo', get: read() } },
  },
  workspace: {
    path: '/workspace/{workspaceId}',
    cleaningActivity: { path: '/activity', get: read(), info: { path: '/info', get: read() } },
  },
  errand: createdErrands,
})

export const cleaningWorkShiftInstances = since('1.21', {
  path: '/rest/v1/cleaningworkshiftinstance',
  get: read(),
  infos,
})

export const cleaningTeamMember = since('1.21', {
  path: '/rest/v1/cleaningteammember[/{cleaningTeamMemberId}]',
  getByCurrentUser: read('/rest/v1/cleaningteammember/user', query),
})

const searchableInfo = {
  path: '/info',
  getProjectionBySearchObject: post('/projection', body, filledQuery),
  getBySearchObject: post('/search', body, filledQuery),
} satisfies Section

export const cleaningTeam = since('2.1', {
  path: '/rest/v1/cleaningteam(/{cleaningTeamId})',
  get: read(),
  teamMembers: {
    path: '/teammember',
    workers: { path: '/worker', get: read(), info: searchableInfo },
    leaders: { path: '/leader', get: read(), info: searchableInfo },
    not: { path: '/not', workers: { path: '/worker', get: read() }, leaders: { path: '/leader', get: read() } },
  },
})

export const cleaningActivity = since('1.21', {
  path: '/rest/v1/cleaningactivity/{cleaningActivityId}',
  get: read(),
  update: save(),
  getStatus: read('/status', query),
  setStatus: put('/status', body, query),
  ...galleryImages,
  workspaceGroup: {
    path: '/workspacegroup',
    galleryImageFiles: { path: '/galleryimagefile', get: read<GalleryImageFile[]>() },
  },
})

// The older shifts.

/** The shift's own id is the body. Nobody hears of the outcome: the callbacks stand where nothing is used. */
const tell = <const Path extends `/${string}`>(path: Path) => put(path, ownId, unused, unused)

const ownId: Argument<[id: Id]> & { identifies: true } = {
  identifies: true,
  fill(draft, value) {
    draft.ids.push(value)
    draft.body = value
  },
}

export const cleaningShift = changes({
  '1.19': { path: '/rest/v1/cleaningshift[/{cleaningShiftId}]', get: read() },
  '1.22': undefined,
})

export const cleaningShiftInstance = changes({
  '1.16': {
    path: changes({
      '1.16': '/rest/v1/cleaningshiftinstance/{cleaningShiftInstanceId}',
      '1.19': '/rest/v1/cleaningshiftinstance[/{cleaningShiftInstanceId}]',
    }),
    get: read(),
    info: { path: '/info', get: read() },
    startShift: changes({ '1.16': tell('/startShift'), '1.19': put('/startShift', body) }),
    endShift: changes({ '1.16': tell('/endShift'), '1.19': put('/endShift', body) }),
    getByUserName: changes({ '1.16': read('/username/{username}', query), '1.19': undefined }),
    addUser: since('1.19', put('/shift/addWorker/{userId}', body)),
    floor: { path: '/floor/{floorUid}', info: { path: '/info', get: read() } },
    buildings: { path: '/building', get: read() },
    floors: { path: '/floor', infos },
    workspaces: { path: '/workspace', get: read(unused, query) },
    username: since('1.19', { path: '/username/{usernameId}', assign: post('/assign', body) }),
    assigned: since('1.19', { path: '/assigned', get: read() }),
  },
  '1.22': undefined,
})

export const cleaningShiftInstances = changes({
  '1.16': {
    path: '/rest/v1/cleaningshiftinstance',
    infos: { ...infos, unassigned: since('1.19', { path: '/unassigned', get: read() }) },
  },
  '1.22': undefined,
})

export const cleaningShiftFloorInstance = changes({
  '1.16': {
    path: '/rest/v1/cleaningshiftinstancefloor/{cleaningShiftFloorInstanceId}',
    get: read(),
    uid: {
      path: '/rest/v1/cleaningshiftinstancefloor/uid/{cleaningShiftFloorInstanceUid}',
      get: read(),
      cleaningShiftWorkspaceInstances: { path: '/workspace', get: read() },
      cleaningShiftWorkspaceInstanceInfos: { path: '/workspace/info', get: read() },
      cleaningShiftWorkspaceInstanceInfo: { path: '/workspace/{workspaceId}/info', get: read() },
    },
  },
  '1.22': undefined,
})

export const cleaningShiftWorkspaceInstance = changes({
  '1.16': {
    path: changes({
      '1.16': '/rest/v1/cleaningshiftinstanceworkspace/{cleaningShiftWorkspaceInstanceId}',
      '1.18': '/rest/v1/cleaningshiftinstanceworkspace(/{cleaningShiftWorkspaceInstanceId})',
    }),
    get: read(),
    update: save(),
    notCleanedDescription: since('1.18', { path: '/notcleaneddescription', add: put(body) }),
    workspaceCleaningComment: since('1.18', { path: '/workspacecleaningcomment', add: put(body) }),
  },
  '1.22': undefined,
})

export const cleaningShiftInstanceUsername = changes({
  '1.19': {
    path: '/rest/v1/cleaningshiftinstanceusername(/{cleaningShiftInstanceUsernameId})',
    get: read(),
    byUsername: { path: '/rest/v1/cleaningshiftinstanceusername/username/{username}', get: read() },
    cleaningShiftInstances: { path: '/cleaningShiftInstances', get: read() },
  },
  '1.22': undefined,
})

export const cleaningShiftInstanceUsernames = changes({
  '1.19': { path: '/rest/v1/cleaningshiftinstanceusername/all', get: read() },
  '1.22': undefined,
})
