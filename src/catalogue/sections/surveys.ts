/** Surveys with their types and groups, and their instances with the surveyed objects. */
import {
  buildPath,
  fixedBody,
  httpDelete,
  httpGet,
  httpPost,
  httpPut,
  httpPutRecord,
  ignoredArgument,
  jsonBody,
  query,
  queryOrEmpty,
  queryParameter,
  type Resource,
  since,
  withLongTimeout,
} from '../declare.ts'
import {
  copyOperation,
  errandCreation,
  galleryImages,
  infos,
  infosWithListData,
  moveOperations,
  reference,
} from './shared.ts'

/** Moves a survey to another status. The server may refuse that. */
function statusChange<const Path extends `/${string}`>(path: Path) {
  return httpPut(path, fixedBody(true))
}

/** Reads data with a POST request. Its body says what the caller needs. */
function readByPost<const Path extends `/${string}`>(path: Path) {
  return { path, uri: buildPath(query), get: httpPost(jsonBody, query) }
}

export const survey = {
  path: '/rest/v1/survey[/{surveyId}]',
  get: httpGet(),
  update: httpPutRecord(),
  del: httpDelete(),
  publish: statusChange('/publish'),
  copy: copyOperation,
  type: reference('/type'),
  group: reference('/group'),
  includedBuildings: reference('/includedbuilding'),
  includedFloors: reference('/includedfloor'),
  includedWorkspaces: reference('/includedworkspace'),
  excludedWorkspaces: reference('/excludedworkspace'),
  floor: {
    path: '/floor/{floorId}',
    includedWorkspaces: reference('/includedworkspace'),
    excludedWorkspaces: reference('/excludedworkspace'),
    automaticWorkspaces: { path: '/automaticworkspace', get: httpGet() },
  },
  surveyors: reference('/surveyor'),
} satisfies Resource

export const surveys = {
  path: '/rest/v1/survey',
  get: httpGet(),
  infos: { ...infosWithListData, charts: readByPost('/chart') },
  geoLocations: { path: '/geolocation', get: httpGet() },
} satisfies Resource

export const surveyType = {
  path: '/rest/v1/surveytype[/{surveyTypeId}]',
  get: httpGet(),
  update: httpPutRecord(),
  del: httpDelete(),
  copy: copyOperation,
  newDefault: { path: '/rest/v1/surveytype/newdefault', get: httpGet(queryParameter('namePrefix')) },
  survey: {
    path: '/survey',
    newDefault: { path: '/newdefault', get: httpGet(queryParameter('namePrefix'), queryParameter('groupId')) },
  },
  workspaceCategories: reference('/workspacecategory'),
  workspaceTypes: reference('/workspacetype'),
  status: { path: '/status', newDefault: { path: '/newdefault', get: httpGet(queryParameter('namePrefix')) } },
  statuses: { path: '/status', get: httpGet() },
  note: { path: '/note', newDefault: { path: '/newdefault', get: httpGet(queryParameter('namePrefix')) } },
  notes: { path: '/note', get: httpGet() },
  surveys: { path: '/survey', infos: infosWithListData },
  surveyInstances: { path: '/surveyinstance', infos: infosWithListData },
} satisfies Resource

export const surveyTypes = { path: '/rest/v1/surveytype', get: httpGet() } satisfies Resource

export const surveyGroup = {
  path: '/rest/v1/surveygroup[/{surveyGroupId}]',
  get: httpGet(),
  update: httpPutRecord(),
  del: httpDelete(),
  publish: statusChange('/publish'),
  open: statusChange('/open'),
  finish: statusChange('/finish'),
  close: statusChange('/close'),
  copy: copyOperation,
  newDefault: { path: '/rest/v1/surveygroup/newdefault', get: httpGet(queryParameter('namePrefix')) },
  surveys: { path: '/survey', infos: infosWithListData },
  surveyInstances: { path: '/surveyinstance', infos: infosWithListData },
} satisfies Resource

export const surveyGroups = { path: '/rest/v1/surveygroup', get: httpGet() } satisfies Resource

export const surveyStatus = {
  path: '/rest/v1/surveystatus/{surveyStatusId}',
  get: httpGet(),
  update: httpPutRecord(),
  del: httpDelete(),
  ...moveOperations,
} satisfies Resource

export const surveyNote = {
  path: '/rest/v1/surveynote/{surveyNoteId}',
  get: httpGet(),
  update: httpPutRecord(),
  del: httpDelete(),
  ...moveOperations,
} satisfies Resource

export const surveyInstance = {
  path: '/rest/v1/surveyinstance[/{surveyInstanceId}]',
  get: httpGet(),
  del: httpDelete(),
  unpublish: statusChange('/unpublish'),
  publish: statusChange('/publish'),
  open: statusChange('/open'),
  finish: statusChange('/finish'),
  close: statusChange('/close'),
  copy: copyOperation,
  getQualityData: since('1.24', httpGet('/qualitydata', query)),
  /** The survey's data for work without a network. */
  cache: since('1.35', {
    path: '/cache',
    get: httpGet(),
    sync: withLongTimeout(httpPost('/sync', jsonBody, ignoredArgument)),
    getLightSync: httpGet('/lightsync', query),
  }),
  info: { path: '/info', get: httpGet() },
  type: { path: '/type', get: httpGet() },
  group: reference('/group'),
  dataInfo: { path: '/datainfo', get: httpGet() },
  supplements: since('1.23', { path: '/supplement', infos, objects: { path: '/object', get: httpGet(), infos } }),
  building: {
    path: '/building/{buildingUid}',
    dataInfo: { path: '/datainfo', get: httpGet() },
    floors: { path: '/floor', infos },
  },
  buildings: { path: '/building', infos },
  floor: {
    path: '/floor/{floorUid}',
    info: { path: '/info', get: httpGet() },
    dataInfo: { path: '/datainfo', get: httpGet() },
    objects: { path: '/object', get: httpGet(), infos },
  },
  floors: { path: '/floor', infos },
  surveyors: reference('/surveyor'),
  statuses: { path: '/status', get: httpGet() },
  notes: { path: '/note', get: httpGet() },
  qualityControls: since('1.24', { path: '/qualitycontrol', getObjectMap: httpGet() }),
  errand: errandCreation,
} satisfies Resource

export const surveyInstances = {
  path: '/rest/v1/surveyinstance',
  get: httpGet(),
  infos: {
    ...infos,
    uiListData: { path: '/uilistdata', get: httpGet(), getBySearchObject: since('1.34', httpPost(jsonBody, query)) },
    charts: readByPost('/chart'),
    report: { path: '/report', list: readByPost('/list'), composite: readByPost('/composite') },
  },
  geoLocations: { path: '/geolocation', get: httpGet() },
} satisfies Resource

export const surveyInstanceQualityControl = since('1.24', {
  path: '/rest/v1/surveyinstancequalitycontrol/{surveyInstanceQualityControlId}',
  update: httpPutRecord(),
})

export const surveyInstanceObject = {
  path: '/rest/v1/surveyinstanceobject/{surveyInstanceObjectId}',
  get: httpGet(),
  info: { path: '/info', get: httpGet() },
  notes: { path: '/note', values: { path: '/value', infos } },
  valueData: { path: '/valuedata', submit: httpPost(jsonBody), reset: httpDelete() },
  galleryImageFiles: since('1.22', galleryImages.galleryImageFiles),
  galleryImageFile: since('1.22', galleryImages.galleryImageFile),
  qualityControls: since('1.24', { path: '/qualitycontrol', getMaxMap: httpGet('/max', query) }),
  alternativeObject: since('1.24', {
    path: '/alternativeobject',
    get: httpGet(),
    change: httpPost('/change', queryOrEmpty),
  }),
  reopen: since('1.24', httpPost('/reopen', queryOrEmpty)),
  control: since('1.24', httpPost('/control', queryOrEmpty)),
} satisfies Resource

/** The surveyed objects that can have a status or note. The query parameter has the ids of the statuses or notes. */
function eligibleObjects<const Name extends string>(idsParameter: Name) {
  return {
    path: '/eligibleobjects',
    mapped: { path: '/mapped', get: httpGet(queryParameter(idsParameter)) },
  } as const
}

export const surveyInstanceStatuses = since('1.33', {
  path: '/rest/v1/surveyinstancestatus',
  eligibleObjects: eligibleObjects('statusIds'),
})

export const surveyInstanceNotes = since('1.33', {
  path: '/rest/v1/surveyinstancenote',
  eligibleObjects: eligibleObjects('noteIds'),
})
