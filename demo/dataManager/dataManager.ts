/** The data manager: the server with the organisation's buildings, persons, errands and files. */

import { errandRoutes } from '../errands/errandRoutes.ts'
import type { RouteRequest, Routes } from '../http/request.ts'
import { ContentResponse } from '../http/responses.ts'
import { createServer, fallbackHandler } from '../http/server.ts'
import type { Organisation } from '../organisation/records.ts'
import { createMapTile } from '../pictures/mapTile.ts'
import type { Sessions } from '../vorhold/sessions.ts'
import { buildingRoutes, floorRoutes } from './buildings.ts'
import { classificationRoutes } from './classifications.ts'
import { commentRoutes } from './comments.ts'
import { componentTypeRoutes } from './componentTypes.ts'
import { fieldworkRoutes } from './fieldwork.ts'
import { fileRoutes } from './files.ts'
import { floorGraphicRoutes } from './floorGraphic.ts'
import { floorListRoutes } from './floorLists.ts'
import { graphModelRoutes } from './graphModels.ts'
import { kpiDefinitions } from './kpis.ts'
import { folderRoutes, navigationRoutes } from './navigations.ts'
import { componentRoutes, organisationRoutes, personRoutes } from './persons.ts'
import { createStore } from './store.ts'
import { workspaceRoutes } from './workspaces.ts'

/**
 * Builds one store and hands it to nearly all route groups, so a change through one route is
 * visible to the others. Comments depend on the sessions instead, because they need the signed-in
 * user.
 */
export function createDataManager(sessions: Sessions, organisation: Organisation) {
  const store = createStore(organisation)
  // Errands, comments and fieldwork have a reset of their own besides the store's. They are kept
  // in constants so that `reset` below can reach them.
  const errands = errandRoutes(store)
  const comments = commentRoutes(sessions)
  const fieldwork = fieldworkRoutes(store)
  // If two groups define the same key, the later one replaces the earlier one. Check for equal
  // keys before moving or adding a group.
  const routes: Routes = {
    'GET /rest/v1/ping': () => true,
    'GET /rest/v1/settings/general': () => ({}),
    'GET /rest/v1/settings/server/time': () => new ContentResponse('text/plain', String(Date.now())),
    'GET /rest/v1/kpi': () => kpiDefinitions,
    'GET /rest/v1/attribute/:type': ({ params }) => ({ type: params['type'], name: '', value: null }),
    ...navigationRoutes(store),
    ...folderRoutes(store),
    ...buildingRoutes(store),
    ...floorRoutes(store),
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
    'GET /tiles/:zoom(^\\d+$)/:column(^\\d+$)/:row(^\\d+).png': handleMapTile,
    'ANY *': fallbackHandler,
  }
  return createServer({
    routes,
    // The account is looked up only if the file exception doesn't apply.
    lacksValidToken: request => !isPublicFile(request) && !sessions.findAccount(request.headers),
    expireTokens: () => sessions.closeAll(),
    // Restores the store and the three groups with their own state. Drawn map tiles stay cached,
    // as they are requested by zoom, column and row alone.
    reset() {
      store.reset()
      errands.reset()
      comments.reset()
      fieldwork.reset()
    },
    cookie: 'dataManager=demo; Path=/; HttpOnly; SameSite=Lax',
  })
}

/** The map tiles that have been drawn since the process started, by their URL paths. */
const tileCache = new Map<string, ContentResponse>()

/**
 * Draws a tile at its first request and then returns the same response object for that path.
 * Browsers may keep the image for 86,400 seconds, which is one day.
 */
function handleMapTile({ path, params }: RouteRequest): ContentResponse {
  const cachedTile = tileCache.get(path)
  if (cachedTile) return cachedTile
  const image = createMapTile(Number(params['zoom']), Number(params['column']), Number(params['row']))
  const tile = new ContentResponse('image/png', image, 'max-age=86400')
  tileCache.set(path, tile)
  return tile
}

/**
 * Map tiles and files are available without a token, because browsers load images and links without the app's headers.
 */
function isPublicFile({ method, path, query }: RouteRequest): boolean {
  const isMapTile = path.startsWith('/tiles/')
  // Matches GET paths such as "/rest/v1/documentfile/5/data" or ".../modelfiledata" if the query
  // has `tdAppId`. The record at "/rest/v1/documentfile/5" still needs a token, and so does each
  // upload. A new download route has to end in "data" to work in an image or a link.
  const isFile = query.has('tdAppId') && path.endsWith('data')
  return method === 'GET' && (isMapTile || isFile)
}
