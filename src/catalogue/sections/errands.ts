/** Errands, that is work orders: their fields, flows, documents and pictures. */
import {
  type Argument,
  address,
  answers,
  body,
  changes,
  form,
  fromVorhold,
  nothing,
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
import { addressOf, comments, createdErrands, documentFiles, galleryImages, namingApp, readFile } from './shared.ts'

const dataInfo = { path: '/datainfo', get: read<ErrandDataInfo>() } satisfies Section

/** The caller's values follow the app's name in the address. */
const queryBehindApp: Argument<[query: Query | null | undefined]> = {
  fill(draft, value) {
    draft.query = { tdAppId: '', ...(value as Query | undefined) }
  },
}

/** A record that is sent as the fields of a form. */
const fields: Argument<[fields: Query]> = {
  fill(draft, value) {
    draft.body = new URLSearchParams(encodeQuery(value as Query))
  },
}

export const errand = since('1.22', {
  path: '/rest/v1/errand[/{errandId}]',
  get: read<Errand>(),
  update: save<Errand>(),
  del: remove(),
  newDefault: post('/rest/v1/errand/newdefault', 'typeId', query, answers<Errand>()),
  copy: takesLong(post('/copy', query)),
  dataInfo,
  errorReport: since('1.35', { path: '/errorreport', dataInfo }),
  valueType: {
    path: '/valuetype/{valueTypeId}',
    value: {
      path: '/value',
      get: read<ErrandValue | undefined>(),
      newDefault: changes({ '1.22': put('/newdefault', fields), '2.2': post('/newdefault', body) }),
      update: put(body),
    },
    errandArticleTable: { path: '/errandarticletable', getDataInfo: read('/datainfo', query, answers<ArticleTable>()) },
  },
  errandTypePhaseTypeFlow: {
    path: '/errandtypephasetypeflow/{errandTypePhaseTypeFlowId}',
    execute: takesLong(post('/execute', query)),
    download: { path: '/download', fullUri: address(queryBehindApp, namingApp) },
  },
  errandDocument: {
    path: '/erranddocument',
    get: read<ErrandDocument[]>(),
    upload: post('/upload', form, query),
  },
  errandArticleTable: {
    path: '[/errandarticletable/{tableId}]',
    getDataInfo: read('/datainfo', query),
    addRow: post('/addrow', query),
    deleteRow: remove('/deleterow', 'rowIndex', query, sending(true)),
  },
  galleryImageFiles: since('1.26', { path: '/galleryimagefile', get: read<GalleryImageFile[]>() }),
  galleryImageFile: since('1.26', galleryImages.galleryImageFile),
  errand: createdErrands,
  documentFiles: since('2.2', documentFiles.documentFiles),
  documentFile: since('2.2', documentFiles.documentFile),
  comments: since('2.3', comments),
  values: since('2.6', { path: '/values', get: read<Record<string, ErrandValue | null>>() }),
})

export const errands = since('1.22', {
  path: '/rest/v1/errand',
  dynamicDashboard: { path: '/dynamicdashboard', settings: { path: '/settings', get: read() } },
  geoPositions: { path: '/geoposition', get: read(), getBySearchObject: post(body, query) },
  dataInfos: {
    path: '/datainfo',
    get: read(),
    getBySearchObject: since('2.4', post(body, query)),
    uiListData: { path: '/uilistdata', get: read(), getBySearchObject: post(body, query) },
    elExpressions: {
      path: '/elexpression',
      uri: pathTo(query),
      values: {
        path: '/value',
        uri: pathTo(query),
        get: post(body, query),
        getBySearchObject: post('/search', body, query),
      },
    },
    report: { path: '/report', excel: { path: '/excel', fullUri: address(query, namingApp) } },
  },
})

/** Flow infos, each of which the errand screen shows as a button. */
export const errandTypePhaseType = since('1.22', {
  path: changes({
    '1.22': '/rest/v1/errandtypephasetype/{errandTypePhaseTypeId}',
    '1.35': '/rest/v1/errandtypephasetype[/{errandTypePhaseTypeId}]',
  }),
  get: read(),
  errandTypePhaseTypeFlow: {
    path: '/errandtypephasetypeflow',
    get: read(),
    info: { path: '/info', get: read<PhaseFlowInfo[]>() },
    errorReport: since('1.35', {
      path: '/rest/v1/errandtypephasetype/errandtypephasetypeflow/errorreport',
      info: { path: '/info', get: read(unused, query, answers<PhaseFlowInfo[]>()) },
    }),
  },
})

const content = { path: '/data', fullUri: addressOf, get: since('1.23', readFile) } satisfies Section

export const galleryImageFile = since('1.21', {
  path: '/rest/v1/galleryimagefile[/{galleryImageFileId}]',
  get: read<GalleryImageFile>(),
  update: save<GalleryImageFile>(),
  del: remove(),
  /** The query names the types of tags that are meant. */
  tags: since('1.38', { path: '/tag', get: read<GalleryImageFileTag[]>(), update: put(query, sending(null)) }),
  data: content,
  thumbnail: { path: '/thumbnail', data: content },
})

/** It stands here, apart from the cleaning, because its identifiers are written as those of errands are. */
export const workspaceCleaningComment = since('1.18', {
  path: '/rest/v1/workspacecleaningcomment(/{workspaceCleaningCommentId})',
  get: read(),
  remove: changes({
    '1.18': fromVorhold(remove(unused, unused)),
    '1.23': remove(unused, unused),
    '2.2': remove(nothing),
  }),
  update: save(),
  newDefault: {
    path: '/newdefault',
    get: changes({ '1.18': fromVorhold(read(nothing)), '1.23': read(nothing) }),
  },
})

export const workspaceCleaningComments = since('1.18', {
  path: '/rest/v1/workspacecleaningcomment',
  get: read('/all', query),
})
