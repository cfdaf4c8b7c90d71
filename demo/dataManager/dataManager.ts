/** The data manager: the server that holds the organisation's property data. */

import { errandRoutes } from '../errands/errandRoutes.ts'
import { Content } from '../http/answers.ts'
import type { Call, Routes } from '../http/call.ts'
import { newServer, recordingRoute } from '../http/server.ts'
import type { Organisation } from '../organisation/records.ts'
import { mapTile } from '../pictures/mapTile.ts'
import type { Sessions } from '../vorhold/sessions.ts'
import { commentRoutes } from './comments.ts'
import { componentTypeRoutes } from './componentTypes.ts'
import { fieldworkRoutes } from './fieldwork.ts'
import { fileRoutes } from './files.ts'
import { floorGraphicRoutes } from './floorGraphic.ts'
import { floorListRoutes } from './floorLists.ts'
import { graphModelRoutes } from './graphModels.ts'
import { kpiDefinitions } from './kpis.ts'
import { componentRoutes, organisationRoutes, personRoutes } from './people.ts'
import { buildingRoutes, folderRoutes, navigationRoutes } from './places.ts'
import { classificationRoutes, workspaceRoutes } from './spaces.ts'
import { newStore } from './store.ts'

const tiles = new Map<string, Content>()

export function newDataManager(sessions: Sessions, organisation: Organisation) {
  const store = newStore(organisation)
  const errands = errandRoutes(store)
  const comments = commentRoutes(sessions)
  const fieldwork = fieldworkRoutes(store)
  const routes: Routes = {
    'GET /rest/v1/ping': () => true,
    'GET /rest/v1/settings/general': () => ({}),
    'GET /rest/v1/settings/server/time': () => new Content('text/plain', String(Date.now())),
    'GET /rest/v1/kpi': kpiDefinitions,
    'GET /rest/v1/attribute/:type': ({ params }) => ({ type: params['type'], name: '', value: null }),
    ...navigationRoutes(store),
    ...folderRoutes(store),
    ...buildingRoutes(store),
    ...workspaceRoutes(store),
    ...classificationRoutes(store),
    ...organisationRoutes(store),
    ...personRoutes(store),
    ...componentRoutes(store),
    ...componentTypeRoutes(store),
    ...floorListRoutes(store),
    ...floorGraphicRoutes(store),
    ...fileRoutes(store),
    ...graphModelRoutes(store),
    ...errands.routes,
    ...comments.routes,
    ...fieldwork.routes,
    'GET /tiles/:zoom(^\\d+$)/:column(^\\d+$)/:row(^\\d+).png': tile,
    'ANY *': recordingRoute,
  }
  return newServer({
    routes,
    isRefused: call => !isFileAddress(call) && !sessions.accountOf(call.headers),
    expireTokens: () => sessions.expire(),
    reset() {
      store.reset()
      errands.reset()
      comments.reset()
      fieldwork.reset()
    },
    cookie: 'dataManager=demo; Path=/; HttpOnly; SameSite=Lax',
  })
}

function tile({ path, params }: Call) {
  const known = tiles.get(path)
  if (known) return known
  const picture = mapTile(Number(params['zoom']), Number(params['column']), Number(params['row']))
  const content = new Content('image/png', picture, 'max-age=86400')
  tiles.set(path, content)
  return content
}

/** Addresses of files and map tiles stand in the page itself, which sends no token with them. */
function isFileAddress({ method, path, query }: Call) {
  return method === 'GET' && (path.startsWith('/tiles/') || (query.has('tdAppId') && /data$/.test(path)))
}
