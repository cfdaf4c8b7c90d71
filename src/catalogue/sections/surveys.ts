/** Surveys, the groups and types that they belong to, and their instances with the objects that are surveyed. */
import {
  body,
  openQuery,
  pathTo,
  post,
  put,
  query,
  read,
  remove,
  type Section,
  save,
  sending,
  since,
  takesLong,
  unused,
} from '../declare.ts'
import { copy, createdErrands, galleryImages, infos, listedInfos, movable, reference } from './shared.ts'

/** A step of an entity's life, which the server allows or not. */
const step = <const Path extends `/${string}`>(path: Path) => put(path, sending(true))

/** A POST that reads: the caller's request is the body. */
const request = <const Path extends `/${string}`>(path: Path) => ({ path, uri: pathTo(query), get: post(body, query) })

export const survey = {
  path: '/rest/v1/survey[/{surveyId}]',
  get: read(),
  update: save(),
  del: remove(),
  publish: step('/publish'),
  copy,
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
    automaticWorkspaces: { path: '/automaticworkspace', get: read() },
  },
  surveyors: reference('/surveyor'),
} satisfies Section

export const surveys = {
  path: '/rest/v1/survey',
  get: read(),
  infos: { ...listedInfos, charts: request('/chart') },
  geoLocations: { path: '/geolocation', get: read() },
} satisfies Section

export const surveyType = {
  path: '/rest/v1/surveytype[/{surveyTypeId}]',
  get: read(),
  update: save(),
  del: remove(),
  copy,
  newDefault: { path: '/rest/v1/surveytype/newdefault', get: read('namePrefix') },
  survey: { path: '/survey', newDefault: { path: '/newdefault', get: read('namePrefix', 'groupId') } },
  workspaceCategories: reference('/workspacecategory'),
  workspaceTypes: reference('/workspacetype'),
  status: { path: '/status', newDefault: { path: '/newdefault', get: read('namePrefix') } },
  statuses: { path: '/status', get: read() },
  note: { path: '/note', newDefault: { path: '/newdefault', get: read('namePrefix') } },
  notes: { path: '/note', get: read() },
  surveys: { path: '/survey', infos: listedInfos },
  surveyInstances: { path: '/surveyinstance', infos: listedInfos },
} satisfies Section

export const surveyTypes = { path: '/rest/v1/surveytype', get: read() } satisfies Section

export const surveyGroup = {
  path: '/rest/v1/surveygroup[/{surveyGroupId}]',
  get: read(),
  update: save(),
  del: remove(),
  publish: step('/publish'),
  open: step('/open'),
  finish: step('/finish'),
  close: step('/close'),
  copy,
  newDefault: { path: '/rest/v1/surveygroup/newdefault', get: read('namePrefix') },
  surveys: { path: '/survey', infos: listedInfos },
  surveyInstances: { path: '/surveyinstance', infos: listedInfos },
} satisfies Section

export const surveyGroups = { path: '/rest/v1/surveygroup', get: read() } satisfies Section

export const surveyStatus = {
  path: '/rest/v1/surveystatus/{surveyStatusId}',
  get: read(),
  update: save(),
  del: remove(),
  ...movable,
} satisfies Section

export const surveyNote = {
  path: '/rest/v1/surveynote/{surveyNoteId}',
  get: read(),
  update: save(),
  del: remove(),
  ...movable,
} satisfies Section

export const surveyInstance = {
  path: '/rest/v1/surveyinstance[/{surveyInstanceId}]',
  get: read(),
  del: remove(),
  unpublish: step('/unpublish'),
  publish: step('/publish'),
  open: step('/open'),
  finish: step('/finish'),
  close: step('/close'),
  copy,
  getQualityData: since('1.24', read('/qualitydata', query)),
  /** For work without a network. */
  cache: since('1.35', {
    path: '/cache',
    get: read(),
    sync: takesLong(post('/sync', body, unused)),
    getLightSync: read('/lightsync', query),
  }),
  info: { path: '/info', get: read() },
  type: { path: '/type', get: read() },
  group: reference('/group'),
  dataInfo: { path: '/datainfo', get: read() },
  supplements: since('1.23', { path: '/supplement', infos, objects: { path: '/object', get: read(), infos } }),
  building: {
    path: '/building/{buildingUid}',
    dataInfo: { path: '/datainfo', get: read() },
    floors: { path: '/floor', infos },
  },
  buildings: { path: '/building', infos },
  floor: {
    path: '/floor/{floorUid}',
    info: { path: '/info', get: read() },
    dataInfo: { path: '/datainfo', get: read() },
    objects: { path: '/object', get: read(), infos },
  },
  floors: { path: '/floor', infos },
  surveyors: reference('/surveyor'),
  statuses: { path: '/status', get: read() },
  notes: { path: '/note', get: read() },
  qualityControls: since('1.24', { path: '/qualitycontrol', getObjectMap: read() }),
  errand: createdErrands,
} satisfies Section

export const surveyInstances = {
  path: '/rest/v1/surveyinstance',
  get: read(),
  infos: {
    ...infos,
    uiListData: { path: '/uilistdata', get: read(), getBySearchObject: since('1.34', post(body, query)) },
    charts: request('/chart'),
    report: { path: '/report', list: request('/list'), composite: request('/composite') },
  },
  geoLocations: { path: '/geolocation', get: read() },
} satisfies Section

export const surveyInstanceQualityControl = since('1.24', {
  path: '/rest/v1/surveyinstancequalitycontrol/{surveyInstanceQualityControlId}',
  update: save(),
})

export const surveyInstanceObject = {
  path: '/rest/v1/surveyinstanceobject/{surveyInstanceObjectId}',
  get: read(),
  info: { path: '/info', get: read() },
  notes: { path: '/note', values: { path: '/value', infos } },
  valueData: { path: '/valuedata', submit: post(body), reset: remove() },
  galleryImageFiles: since('1.22', galleryImages.galleryImageFiles),
  galleryImageFile: since('1.22', galleryImages.galleryImageFile),
  qualityControls: since('1.24', { path: '/qualitycontrol', getMaxMap: read('/max', query) }),
  alternativeObject: since('1.24', { path: '/alternativeobject', get: read(), change: post('/change', openQuery) }),
  reopen: since('1.24', post('/reopen', openQuery)),
  control: since('1.24', post('/control', openQuery)),
} satisfies Section

const eligibleObjects = <const Key extends string>(key: Key) => ({
  path: '/eligibleobjects' as const,
  mapped: { path: '/mapped' as const, get: read(key) },
})

export const surveyInstanceStatuses = since('1.33', {
  path: '/rest/v1/surveyinstancestatus',
  eligibleObjects: eligibleObjects('statusIds'),
})

export const surveyInstanceNotes = since('1.33', {
  path: '/rest/v1/surveyinstancenote',
  eligibleObjects: eligibleObjects('noteIds'),
})
