/** Operations management: tasks, their inspection lists and instances, and the comments on them. */
import { asText, body, changes, filledQuery, nothing, post, put, query, read, remove, save, since } from '../declare.ts'
import type { Comment } from '../records.ts'
import { comments, createdErrands, documentFiles, infos } from './shared.ts'

export const componentType = since('1.36', { path: '/rest/v1/componenttype/{componentTypeId}', get: read() })

export const userOperatingGroupMember = since('1.36', {
  path: '/rest/v1/useroperatinggroupmember',
  currentUser: { path: '/currentuser/group', get: read() },
})

export const operationsManagementTask = since('1.36', {
  path: '/rest/v1/operationsmanagementtask(/{operationsManagementTaskId})',
  get: read(),
  documentFiles: documentFiles.documentFiles,
  comments,
})

export const comment = since('1.36', {
  path: '/rest/v1/comment[/{commentId}]',
  get: read<Comment>(),
  update: save<Comment>(),
  del: remove(nothing),
  countRelatedComment: since('2.5', read('/rest/v1/comment/{email}/related/count/unreadcomment', query)),
  getRelatedComments: since('2.5', read('/rest/v1/comment/{email}/related/comment', query)),
  readNow: since('2.5', put('/{email}/readnow')),
  getByIdAndEmail: since('2.5', read('/{email}', query)),
})

export const taskInspectionList = since('1.38', {
  path: '/rest/v1/taskinspectionlist[/{id}]',
  get: read(),
  getProjectionBySearchObject: post('/rest/v1/taskinspectionlist/projection', body),
  uiListData: {
    path: '/rest/v1/taskinspectionlist/uilistdata',
    get: read(),
    getBySearchObject: post(body, filledQuery),
    countBySearchObject: post('/rest/v1/taskinspectionlist/search/count', body, query),
  },
  instances: { path: '/instance', infos },
  assignMe: asText(put('/assignme')),
  unAssignMe: since('2.1', asText(put('/unassignme'))),
})

export const operationsManagementTaskInstance = since('1.36', {
  path: '/rest/v1/operationsmanagementtaskinstance/{id}',
  /** The server sets the date by itself. */
  setActualExecutionDate: post('/actualexecutiondate'),
  removeActualExecutionDate: remove('/actualexecutiondate'),
  setActualWorkTime: put('/actualworktime', body),
  errand: createdErrands,
})

// What stood in the place of the inspection lists before framework 1.38.

export const taskInfo = changes({ '1.36': { path: '/rest/v1/taskinfo/{id}', get: read() }, '1.38': undefined })

export const taskInfos = changes({
  '1.36': {
    path: '/rest/v1/taskinfo',
    get: read(),
    uiListData: {
      path: '/uilistdata',
      get: read(),
      getBySearchObject: post(body, filledQuery),
      countBySearchObject: post('/rest/v1/taskinfo/search/count', body, query),
    },
    getProjectionBySearchObject: post('/projection', body),
  },
  '1.38': undefined,
})

export const taskInspectionListInfo = changes({
  '1.36': {
    path: '/rest/v1/taskinspectionlistinfo/{id}',
    instances: { path: '/instance', infos },
    assignMe: asText(put('/assignme')),
  },
  '1.38': undefined,
})
