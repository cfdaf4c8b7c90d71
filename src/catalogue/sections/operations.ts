/** The catalogue's operations for operations management: tasks, their instances and inspection lists, and comments. */
import {
  asText,
  byVersion,
  httpDelete,
  httpGet,
  httpPost,
  httpPut,
  httpPutRecord,
  jsonBody,
  noBody,
  query,
  queryUnlessEmpty,
  since,
} from '../declare.ts'
import type { Comment } from '../records.ts'
import { comments, documentFiles, errandCreation, infos } from './shared.ts'

export const componentType = since('1.36', { path: '/rest/v1/componenttype/{componentTypeId}', get: httpGet() })

/**
 * No id appears in the path, since `/currentuser/group` stands for whoever sends the request.
 */
export const userOperatingGroupMember = since('1.36', {
  path: '/rest/v1/useroperatinggroupmember',
  currentUser: { path: '/currentuser/group', get: httpGet() },
})

/**
 * Takes the single `documentFiles` entry out of the shared object of the same name, where other
 * resources spread the whole object.
 */
export const operationsManagementTask = since('1.36', {
  path: '/rest/v1/operationsmanagementtask(/{operationsManagementTaskId})',
  get: httpGet(),
  documentFiles: documentFiles.documentFiles,
  comments,
})

/**
 * The four operations with an email need 2.5, the rest 1.36. The two for related comments have
 * full paths, because the email stands where the comment id would be. `readNow` and
 * `getByIdAndEmail` have relative paths, so the email follows the comment id.
 */
export const comment = since('1.36', {
  path: '/rest/v1/comment[/{commentId}]',
  get: httpGet<Comment>(),
  update: httpPutRecord<Comment>(),
  del: httpDelete(noBody),
  countRelatedComment: since('2.5', httpGet('/rest/v1/comment/{email}/related/count/unreadcomment', query)),
  getRelatedComments: since('2.5', httpGet('/rest/v1/comment/{email}/related/comment', query)),
  readNow: since('2.5', httpPut('/{email}/readnow')),
  getByIdAndEmail: since('2.5', httpGet('/{email}', query)),
})

/**
 * The list operations have full paths because they search across lists and must not follow an
 * `{id}`. `unAssignMe` arrived later than `assignMe`, so between 1.38 and 2.0 a list can be
 * assigned but not unassigned here.
 */
export const taskInspectionList = since('1.38', {
  path: '/rest/v1/taskinspectionlist[/{id}]',
  get: httpGet(),
  getProjectionBySearchObject: httpPost('/rest/v1/taskinspectionlist/projection', jsonBody),
  uiListData: {
    path: '/rest/v1/taskinspectionlist/uilistdata',
    get: httpGet(),
    getBySearchObject: httpPost(jsonBody, queryUnlessEmpty),
    countBySearchObject: httpPost('/rest/v1/taskinspectionlist/search/count', jsonBody, query),
  },
  instances: { path: '/instance', infos },
  assignMe: asText(httpPut('/assignme')),
  unAssignMe: since('2.1', asText(httpPut('/unassignme'))),
})

/**
 * Setting and removing the execution date share one path and differ only in the HTTP method. The
 * work time, in contrast, is sent as a JSON body.
 */
export const operationsManagementTaskInstance = since('1.36', {
  path: '/rest/v1/operationsmanagementtaskinstance/{id}',
  /** Sends no date, because the server sets the date itself. */
  setActualExecutionDate: httpPost('/actualexecutiondate'),
  removeActualExecutionDate: httpDelete('/actualexecutiondate'),
  setActualWorkTime: httpPut('/actualworktime', jsonBody),
  errand: errandCreation,
})

// Frameworks 1.36 and 1.37 have `taskInfo` and `taskInfos` instead of the inspection lists.

export const taskInfo = byVersion({ '1.36': { path: '/rest/v1/taskinfo/{id}', get: httpGet() }, '1.38': undefined })

/**
 * The count has a full path because a relative one would continue after `/uilistdata`. From 1.38
 * this is `undefined`, and `taskInspectionList` offers the same searches.
 */
export const taskInfos = byVersion({
  '1.36': {
    path: '/rest/v1/taskinfo',
    get: httpGet(),
    uiListData: {
      path: '/uilistdata',
      get: httpGet(),
      getBySearchObject: httpPost(jsonBody, queryUnlessEmpty),
      countBySearchObject: httpPost('/rest/v1/taskinfo/search/count', jsonBody, query),
    },
    getProjectionBySearchObject: httpPost('/projection', jsonBody),
  },
  '1.38': undefined,
})

/**
 * From 1.38, `instances` and `assignMe` are found in `taskInspectionList`.
 */
export const taskInspectionListInfo = byVersion({
  '1.36': {
    path: '/rest/v1/taskinspectionlistinfo/{id}',
    instances: { path: '/instance', infos },
    assignMe: asText(httpPut('/assignme')),
  },
  '1.38': undefined,
})
