/** Operations on errands (work orders) with their fields, flows, documents and pictures. */
import {
  buildFullUrl,
  buildPath,
  byVersion,
  fixedBody,
  formDataBody,
  httpDelete,
  httpGet,
  httpPost,
  httpPut,
  httpPutRecord,
  ignoredArgument,
  jsonBody,
  noBody,
  noQuery,
  type Parameter,
  query,
  queryParameter,
  type Resource,
  returns,
  since,
  toVorhold,
  withLongTimeout,
} from '../declare.ts'
import { encodeQuery, type Query } from '../query.ts'
import type {
  ArticleTable,
  Errand,
  ErrandDataInfo,
  ErrandDocument,
  ErrandValue,
  GalleryImageFile,
  GalleryImageFileTag,
  PhaseFlowInfo,
} from '../records.ts'
import {
  appIdParameter,
  comments,
  documentFiles,
  errandCreation,
  fileUrl,
  galleryImages,
  httpGetFile,
} from './shared.ts'

const dataInfo = { path: '/datainfo', get: httpGet<ErrandDataInfo>() } satisfies Resource

/** The caller's query, which follows the app's id in the URL. */
const queryAfterAppId: Parameter<[query: Query | null | undefined]> = {
  addTo(request, argument) {
    // The URL has the parameters in the order in which they are added here. The empty value reserves the first place
    // for the app's id, which `appIdParameter` sets later.
    request.query = { tdAppId: '', ...(argument as Query | undefined) }
  },
}

/** An object that is sent in the format of an HTML form: `name=value&name=value`. */
const urlEncodedBody: Parameter<[fields: Query]> = {
  addTo(request, argument) {
    request.body = new URLSearchParams(encodeQuery(argument as Query))
  },
}

export const errand = since('1.22', {
  path: '/rest/v1/errand[/{errandId}]',
  get: httpGet<Errand>(),
  update: httpPutRecord<Errand>(),
  del: httpDelete(),
  newDefault: httpPost('/rest/v1/errand/newdefault', queryParameter('typeId'), query, returns<Errand>()),
  copy: withLongTimeout(httpPost('/copy', query)),
  dataInfo,
  errorReport: since('1.35', { path: '/errorreport', dataInfo }),
  valueType: {
    path: '/valuetype/{valueTypeId}',
    value: {
      path: '/value',
      get: httpGet<ErrandValue | undefined>(),
      newDefault: byVersion({
        '1.22': httpPut('/newdefault', urlEncodedBody),
        '2.2': httpPost('/newdefault', jsonBody),
      }),
      update: httpPut(jsonBody),
    },
    errandArticleTable: {
      path: '/errandarticletable',
      getDataInfo: httpGet('/datainfo', query, returns<ArticleTable>()),
    },
  },
  errandTypePhaseTypeFlow: {
    path: '/errandtypephasetypeflow/{errandTypePhaseTypeFlowId}',
    execute: withLongTimeout(httpPost('/execute', query)),
    download: { path: '/download', fullUri: buildFullUrl(queryAfterAppId, appIdParameter) },
  },
  errandDocument: {
    path: '/erranddocument',
    get: httpGet<ErrandDocument[]>(),
    upload: httpPost('/upload', formDataBody, query),
  },
  errandArticleTable: {
    path: '[/errandarticletable/{tableId}]',
    getDataInfo: httpGet('/datainfo', query),
    addRow: httpPost('/addrow', query),
    deleteRow: httpDelete('/deleterow', queryParameter('rowIndex'), query, fixedBody(true)),
  },
  galleryImageFiles: since('1.26', { path: '/galleryimagefile', get: httpGet<GalleryImageFile[]>() }),
  galleryImageFile: since('1.26', galleryImages.galleryImageFile),
  errand: errandCreation,
  documentFiles: since('2.2', documentFiles.documentFiles),
  documentFile: since('2.2', documentFiles.documentFile),
  comments: since('2.3', comments),
  values: since('2.6', { path: '/values', get: httpGet<Record<string, ErrandValue | null>>() }),
})

export const errands = since('1.22', {
  path: '/rest/v1/errand',
  dynamicDashboard: { path: '/dynamicdashboard', settings: { path: '/settings', get: httpGet() } },
  geoPositions: { path: '/geoposition', get: httpGet(), getBySearchObject: httpPost(jsonBody, query) },
  dataInfos: {
    path: '/datainfo',
    get: httpGet(),
    getBySearchObject: since('2.4', httpPost(jsonBody, query)),
    uiListData: { path: '/uilistdata', get: httpGet(), getBySearchObject: httpPost(jsonBody, query) },
    elExpressions: {
      path: '/elexpression',
      uri: buildPath(query),
      values: {
        path: '/value',
        uri: buildPath(query),
        get: httpPost(jsonBody, query),
        getBySearchObject: httpPost('/search', jsonBody, query),
      },
    },
    report: { path: '/report', excel: { path: '/excel', fullUri: buildFullUrl(query, appIdParameter) } },
  },
})

/** A phase of an errand type, with its flows. The errand screen shows a button for each flow. */
export const errandTypePhaseType = since('1.22', {
  path: byVersion({
    '1.22': '/rest/v1/errandtypephasetype/{errandTypePhaseTypeId}',
    '1.35': '/rest/v1/errandtypephasetype[/{errandTypePhaseTypeId}]',
  }),
  get: httpGet(),
  errandTypePhaseTypeFlow: {
    path: '/errandtypephasetypeflow',
    get: httpGet(),
    info: { path: '/info', get: httpGet<PhaseFlowInfo[]>() },
    errorReport: since('1.35', {
      path: '/rest/v1/errandtypephasetype/errandtypephasetypeflow/errorreport',
      info: { path: '/info', get: httpGet(ignoredArgument, query, returns<PhaseFlowInfo[]>()) },
    }),
  },
})

const fileContent = { path: '/data', fullUri: fileUrl, get: since('1.23', httpGetFile) } satisfies Resource

export const galleryImageFile = since('1.21', {
  path: '/rest/v1/galleryimagefile[/{galleryImageFileId}]',
  get: httpGet<GalleryImageFile>(),
  update: httpPutRecord<GalleryImageFile>(),
  del: httpDelete(),
  /** The query contains the types of the tags to read or to set. */
  tags: since('1.38', { path: '/tag', get: httpGet<GalleryImageFileTag[]>(), update: httpPut(query, fixedBody(null)) }),
  data: fileContent,
  thumbnail: { path: '/thumbnail', data: fileContent },
})

/** A comment on the cleaning of a workspace. It is in this file because its ids are encoded like the ids of errands. */
export const workspaceCleaningComment = since('1.18', {
  path: '/rest/v1/workspacecleaningcomment(/{workspaceCleaningCommentId})',
  get: httpGet(),
  remove: byVersion({
    '1.18': toVorhold(httpDelete(ignoredArgument, ignoredArgument)),
    '1.23': httpDelete(ignoredArgument, ignoredArgument),
    '2.2': httpDelete(noBody),
  }),
  update: httpPutRecord(),
  newDefault: {
    path: '/newdefault',
    get: byVersion({ '1.18': toVorhold(httpGet(noQuery)), '1.23': httpGet(noQuery) }),
  },
})

export const workspaceCleaningComments = since('1.18', {
  path: '/rest/v1/workspacecleaningcomment',
  get: httpGet('/all', query),
})
