/** The data server itself, and the accounts of the Vorhold service. */
import {
  answers,
  asText,
  changes,
  member,
  nothing,
  post,
  put,
  read,
  remove,
  type Section,
  save,
  since,
  unused,
} from '../declare.ts'

/** Whether the data server can be reached. */
export const ping = since('1.22', read('/rest/v1/ping', nothing))

/**
 * The versions nest: framework 1.22 has `general`, but `server` also needs 2.2. `server` has no
 * path of its own, so `time` carries both segments and ends up at `/rest/v1/settings/server/time`.
 */
export const settings = since('1.22', {
  path: '/rest/v1/settings',
  general: { path: '/general', get: read(nothing) },
  server: since('2.2', { time: { path: '/server/time', get: asText(read(nothing, answers<string>())) } }),
})

/**
 * These paths start with `/rest/vorhold/v1`, not `/rest/v1`. Group membership needs two ids: for
 * group 3 and user 7 the path is `/rest/vorhold/v1/usergroup/3/user/7`. Adding and removing a
 * member take an extra unused argument from 1.7 on, and lose it at 2.2. A singular key and its
 * plural, such as `user` and `users` in a group, can share the segment `/user`; the singular one
 * continues with an id or `/newdefault`.
 */
export const vorhold = {
  user: {
    path: '/rest/vorhold/v1/user/{userId}',
    get: read(),
    update: save(),
    del: remove(),
    password: { path: '/password', update: put(member('password')) },
    organisation: { path: '/organisation', get: read() },
    userGroups: { path: '/usergroup', get: read() },
    fellowUsers: { path: '/fellow', get: read() },
  },
  userGroup: {
    path: '/rest/vorhold/v1/usergroup/{userGroupId}',
    get: read(),
    update: save(),
    del: remove(),
    user: {
      path: '/user/{userId}',
      add: changes({ '1.7': post(unused), '2.2': post() }),
      remove: changes({ '1.7': remove(unused), '2.2': remove(nothing) }),
    },
    users: { path: '/user', get: read() },
    organisation: { path: '/organisation', get: read(), applications: { path: '/application', get: read() } },
  },
  users: { path: '/rest/vorhold/v1/user', get: read() },
  organisation: {
    path: '/rest/vorhold/v1/organisation/{organisationId}',
    get: read(),
    update: save(),
    applications: { path: '/application', get: read() },
    user: {
      path: '/user',
      newDefault: { path: '/newdefault', get: read('email', 'firstname', 'lastname', 'password') },
    },
    users: { path: '/user', get: read() },
    userGroup: { path: '/usergroup', newDefault: { path: '/newdefault', get: read('namePrefix') } },
    userGroups: { path: '/usergroup', get: read() },
  },
} satisfies Section
