/** Operations on the data server itself, and on users, user groups and organisations on the Vorhold server. */
import {
  asText,
  byVersion,
  httpDelete,
  httpGet,
  httpPost,
  httpPut,
  httpPutRecord,
  ignoredArgument,
  jsonBodyField,
  noBody,
  noQuery,
  queryParameter,
  type Resource,
  returns,
  since,
} from '../declare.ts'

/** A request that succeeds if the data server can be reached. */
export const ping = since('1.22', httpGet('/rest/v1/ping', noQuery))

/**
 * `since` applies at two levels here: a server with framework 2.0 offers `general` but not yet
 * `server`. The path of `time` includes `/server` because the `server` entry around it declares
 * none.
 */
export const settings = since('1.22', {
  path: '/rest/v1/settings',
  general: { path: '/general', get: httpGet(noQuery) },
  server: since('2.2', { time: { path: '/server/time', get: asText(httpGet(noQuery, returns<string>())) } }),
})

/**
 * Adding or removing a group member changes at 2.2. Before that, both operations accept an extra
 * argument that is ignored; from 2.2, adding takes none and removing is declared with `noBody`.
 * Both work on the path with group and user id, while `users` lists the members at the same path
 * without the user id. For a new user, the query parameters are declared one by one, and their
 * order is the order of the caller's arguments, so rearranging them would silently swap values
 * such as first and last name. Defaults for users and groups are requested below their
 * organisation.
 */
export const vorhold = {
  user: {
    path: '/rest/vorhold/v1/user/{userId}',
    get: httpGet(),
    update: httpPutRecord(),
    del: httpDelete(),
    password: { path: '/password', update: httpPut(jsonBodyField('password')) },
    organisation: { path: '/organisation', get: httpGet() },
    userGroups: { path: '/usergroup', get: httpGet() },
    fellowUsers: { path: '/fellow', get: httpGet() },
  },
  userGroup: {
    path: '/rest/vorhold/v1/usergroup/{userGroupId}',
    get: httpGet(),
    update: httpPutRecord(),
    del: httpDelete(),
    user: {
      path: '/user/{userId}',
      add: byVersion({ '1.7': httpPost(ignoredArgument), '2.2': httpPost() }),
      remove: byVersion({ '1.7': httpDelete(ignoredArgument), '2.2': httpDelete(noBody) }),
    },
    users: { path: '/user', get: httpGet() },
    organisation: { path: '/organisation', get: httpGet(), applications: { path: '/application', get: httpGet() } },
  },
  users: { path: '/rest/vorhold/v1/user', get: httpGet() },
  organisation: {
    path: '/rest/vorhold/v1/organisation/{organisationId}',
    get: httpGet(),
    update: httpPutRecord(),
    applications: { path: '/application', get: httpGet() },
    user: {
      path: '/user',
      newDefault: {
        path: '/newdefault',
        get: httpGet(
          queryParameter('email'),
          queryParameter('firstname'),
          queryParameter('lastname'),
          queryParameter('password'),
        ),
      },
    },
    users: { path: '/user', get: httpGet() },
    userGroup: { path: '/usergroup', newDefault: { path: '/newdefault', get: httpGet(queryParameter('namePrefix')) } },
    userGroups: { path: '/usergroup', get: httpGet() },
  },
} satisfies Resource
