/**
 * Operations on surveys, on their types and groups, and on survey instances. An instance is a survey of certain
 * buildings and floors, and of the objects there.
 */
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
  declareReference,
  errandCreation,
  galleryImages,
  infos,
  infosWithListData,
  moveOperations,
} from './shared.ts'

/** Declares an operation that gives a survey another status. The server may refuse the change. */
function httpPutStatus<const Path extends `/${string}`>(path: Path) {
  return httpPut(path, fixedBody(true))
}

/** Declares a resource that is read with a POST request. The request's body selects the data. */
function declareReadByPost<const Path extends `/${string}`>(path: Path) {
  return { path, uri: buildPath(query), get: httpPost(jsonBody, query) }
}

export const survey = {
  path: '/rest/v1/survey[/{surveyId}]',
  get: httpGet(),
  update: httpPutRecord(),
  del: httpDelete(),
  publish: httpPutStatus('/publish'),
  copy: copyOperation,
  type: declareReference('/type'),
  group: declareReference('/group'),
  includedBuildings: declareReference('/includedbuilding'),
  includedFloors: declareReference('/includedfloor'),
  includedWorkspaces: declareReference('/includedworkspace'),
  excludedWorkspaces: declareReference('/excludedworkspace'),
  floor: {
    path: '/floor/{floorId}',
    includedWorkspaces: declareReference('/includedworkspace'),
    excludedWorkspaces: declareReference('/excludedworkspace'),
    automaticWorkspaces: { path: '/automaticworkspace', get: httpGet() },
  },
  surveyors: declareReference('/surveyor'),
} satisfies Resource

export const surveys = {
  path: '/rest/v1/survey',
  get: httpGet(),
  infos: { ...infosWithListData, charts: declareReadByPost('/chart') },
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
  workspaceCategories: declareReference('/workspacecategory'),
  workspaceTypes: declareReference('/workspacetype'),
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
  publish: httpPutStatus('/publish'),
  open: httpPutStatus('/open'),
  finish: httpPutStatus('/finish'),
  close: httpPutStatus('/close'),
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
  unpublish: httpPutStatus('/unpublish'),
  publish: httpPutStatus('/publish'),
  open: httpPutStatus('/open'),
  finish: httpPutStatus('/finish'),
  close: httpPutStatus('/close'),
  copy: copyOperation,
  getQualityData: since('1.24', httpGet('/qualitydata', query)),
  /** The survey's data for offline use. */
  cache: since('1.35', {
    path: '/cache',
    get: httpGet(),
    sync: withLongTimeout(httpPost('/sync', jsonBody, ignoredArgument)),
    getLightSync: httpGet('/lightsync', query),
  }),
  info: { path: '/info', get: httpGet() },
  type: { path: '/type', get: httpGet() },
  group: declareReference('/group'),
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
  surveyors: declareReference('/surveyor'),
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
    charts: declareReadByPost('/chart'),
    report: { path: '/report', list: declareReadByPost('/list'), composite: declareReadByPost('/composite') },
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

/**
 * Declares a resource with the objects that can have certain statuses or notes. Callers pass the ids of these statuses
 * or notes.
 */
function declareEligibleObjects<const Name extends string>(idsParameter: Name) {
  return {
    path: '/eligibleobjects',
    mapped: { path: '/mapped', get: httpGet(queryParameter(idsParameter)) },
  } as const
}

export const surveyInstanceStatuses = since('1.33', {
  path: '/rest/v1/surveyinstancestatus',
  eligibleObjects: declareEligibleObjects('statusIds'),
})

export const surveyInstanceNotes = since('1.33', {
  path: '/rest/v1/surveyinstancenote',
  eligibleObjects: declareEligibleObjects('noteIds'),
})
