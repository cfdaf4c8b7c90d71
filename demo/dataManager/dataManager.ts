/** The data manager: the server that holds the organisation's property data. */
import { Content } from '../http/answers.ts'
import { type Call, newServer, type Route, type Routes, recordingRoute } from '../http/server.ts'
import type { Organisation } from '../organisation/records.ts'
import type { Sessions } from '../vorhold/sessions.ts'
import { arrange } from './lists.ts'
import { peopleRoutes } from './people.ts'
import { placeRoutes } from './places.ts'
import { spaceRoutes } from './spaces.ts'
import { newStore } from './store.ts'

export function newDataManager(sessions: Sessions, organisation: Organisation) {
  const store = newStore(organisation)
  const routes: Routes = {
    'GET /rest/v1/ping': () => true,
    'GET /rest/v1/settings/general': () => ({}),
    'GET /rest/v1/settings/server/time': () => new Content('text/plain', String(Date.now())),
    ...placeRoutes(store),
    ...spaceRoutes(store),
    ...peopleRoutes(store),
    'ANY *': recordingRoute,
  }
  return newServer({
    routes: Object.fromEntries(Object.entries(routes).map(([name, route]) => [name, arranged(route)])),
    isRefused: call => !isFileAddress(call) && !sessions.accountOf(call.headers),
    expireTokens: () => sessions.expire(),
    reset: () => store.reset(),
    cookie: 'dataManager=demo; Path=/; HttpOnly; SameSite=Lax',
  })
}

/** Every list honours the order and the search text of its query. */
function arranged(route: Route): Route {
  return async call => {
    const answer = await route(call)
    return Array.isArray(answer) ? arrange(answer, call.query) : answer
  }
}

/** Addresses of files and map tiles stand in the page itself, which sends no token with them. */
function isFileAddress({ method, path, query }: Call) {
  return method === 'GET' && (path.startsWith('/tiles/') || (query.has('tdAppId') && /data$/.test(path)))
}
