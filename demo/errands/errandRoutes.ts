/** The data manager's routes for errands, with their fields, flows and types. */

import type { Store } from '../dataManager/store.ts'
import { hasFlag, parseJsonBody, type RouteHandler, type RouteRequest, type Routes } from '../http/request.ts'
import { resourceRoutes } from '../tables/resourceRoutes.ts'
import { Table } from '../tables/table.ts'
import { addRow, articleTableInfo, deleteRow } from './articles.ts'
import { codeRegistries } from './codeRegistries.ts'
import { checkValue, createErrandData, currentPhaseOf, type ErrandData, fieldInfos, findValue } from './errandData.ts'
import { articleTableId, errandRoles, errorReport } from './errandTypes.ts'
import { executeFlow, flowInfos } from './flows.ts'
import { canReadBilingualTexts, translateToEnglish } from './languages.ts'
import type { Errand, ErrandType, ErrandValue, Field, ReferenceTypeData } from './records.ts'

/** The server's names for the fields and the flows of a phase, as they are in its URLs. */
const phaseFields = 'errandtypevisiblevaluetypeofphasetype'
/**
 * These two names are parts of the route keys below. The tests spell them out in full, so a change
 * here also has to be made there.
 */
const phaseFlows = 'errandtypephasetypeflow'

/**
 * Builds one `ErrandData` and hands it to the route groups that need data, so a value stored
 * through one route is visible to the others. If two groups declared the same key, the group that
 * is spread later would win.
 */
export function errandRoutes(store: Store): { routes: Routes; reset(): void } {
  const data = createErrandData(store)
  const routes: Routes = {
    ...createErrandRoutes(data),
    ...createValueRoutes(data),
    ...createArticleRoutes(data),
    ...createTypeRoutes(data),
    ...createPhaseRoutes(data),
    ...createRoleRoutes(),
    ...createCodeRegistryRoutes(),
  }
  // Wrapping happens once, after the groups are merged, so a route added to one of them gets the
  // translation without doing anything itself. `Object.entries` has already made its list, so
  // replacing the handlers during the loop is harmless.
  for (const [route, handler] of Object.entries(routes)) routes[route] = withReadableTexts(handler)
  return {
    routes,
    reset() {
      // The handlers hold on to `data`, so the two tables are reset in place instead of being
      // replaced. Types, phases and flows aren't reset, which works as long as no handler changes
      // them.
      data.errands.reset()
      data.values.reset()
    },
  }
}

/** Extends a handler: clients that can't read texts in two languages receive only the English texts. */
function withReadableTexts(handler: RouteHandler): RouteHandler {
  return request => {
    // The handler has done its work, including any changes to the data, before the language
    // matters. An error that it throws passes through here untranslated.
    const response = handler(request)
    return canReadBilingualTexts(request) ? response : translateToEnglish(response)
  }
}

/** Returns the errand whose id is in the query. If the query contains no id, the errand's id is in the path. */
function errandOf({ errands }: ErrandData, { params, query }: RouteRequest): Errand {
  // The query comes first because `:id` isn't always an errand. In
  // "/rest/v1/errandtype/1/...?errandId=17" the path holds the id of the errand type, and errand
  // 17 is the one that is meant. The path counts only if the parameter is absent.
  return errands.getOrFail(query.get('errandId') ?? params['id'])
}

/**
 * The routes that are written out here come after those of `resourceRoutes`, so they replace
 * generic ones with the same key.
 */
function createErrandRoutes(data: ErrandData): Routes {
  const { errands, phases } = data
  const basePath = '/rest/v1/errand'
  const handleDataInfo = (request: RouteRequest) => errandInfo(data, errandOf(data, request))
  const handleCreate = (request: RouteRequest) => createErrand(data, request)
  const routes: Routes = {
    ...resourceRoutes(basePath, errands),
    [`GET ${basePath}/datainfo`]: () => errands.all().map(errand => errandInfo(data, errand)),
    [`GET ${basePath}/:id/datainfo`]: handleDataInfo,
    [`GET ${basePath}/:id/errorreport/datainfo`]: handleDataInfo,
    // The documents belong to the phase in the query, so the errand's id in the path isn't used.
    // Phase 1 of repairs has two documents. Phase 2 declares none, and the app gets an empty list.
    [`GET ${basePath}/:id/erranddocument`]: ({ query }) => phases.getOrFail(query.get('phaseTypeId')).documents ?? [],
    [`POST ${basePath}/newdefault`]: handleCreate,
  }
  // An errand can be created from these resources. They share one handler, because `creatorField`
  // reads the resource's name from the path.
  const creatorResources = ['errand', 'operationsmanagementtaskinstance', 'cleaningworkshiftinstance', 'surveyinstance']
  for (const resource of creatorResources) routes[`POST /rest/v1/${resource}/:id/errand/newdefault`] = handleCreate
  return routes
}

/**
 * Joins the errand with the name of its type and the state of its phase. `finished` isn't stored
 * but follows from the current phase, so a flow that changes the phase also changes it: flow 301
 * moves a repair from phase 3 back to phase 2, and the errand is unfinished again.
 */
function errandInfo(data: ErrandData, errand: Errand) {
  const { id, name, typeId, currentPhaseTypeId, origin } = errand
  return {
    id,
    name,
    typeId,
    typeName: data.types.getOrFail(typeId).name,
    currentPhaseTypeId,
    finished: currentPhaseOf(data, errand).isFinished ?? false,
    origin,
    usePictureButton: true,
  }
}

/** Creates an errand of the type in the query. The query can also contain initial values for its fields. */
function createErrand(data: ErrandData, request: RouteRequest): Errand {
  const { query } = request
  const type = data.types.getOrFail(query.get('typeId'))
  // The order of a type's phases matters: a new errand starts in the first one, and a type needs
  // at least one phase. An error report, type 4, starts in phase 31.
  const firstPhase = type.phases[0]!
  // `||` also replaces an empty parameter, which `JSON.parse` would reject. Malformed JSON throws
  // here, before an errand has been added.
  const referenceTypeData = JSON.parse(query.get('referenceTypeData') || '{}') as ReferenceTypeData
  const errand = data.errands.add({
    uid: `errand-${Date.now()}`,
    name: type.name,
    typeId: type.id,
    currentPhaseTypeId: firstPhase.id,
    origin: null,
    readByUserInCurrentPhase: true,
    ...creatorField(request),
    referenceTypeData,
  })
  // The errand has to be in its table first, because the values refer to its new id. Only fields
  // of the first phase can get initial values.
  addInitialValues(data, errand.id, firstPhase.fields, referenceTypeData)
  return errand
}

/** Returns the field `creator`. For "/rest/v1/surveyinstance/1/errand/newdefault", its value is "surveyinstance/1". */
function creatorField({ params, path }: RouteRequest): Pick<Errand, 'creator'> {
  // The route "/rest/v1/errand/newdefault" has no id, so such an errand gets no `creator` at all.
  if (!params['id']) return {}
  // Only the first two segments after the prefix are kept. The rest, "errand/newdefault", is
  // dropped.
  const [resource, id] = path.replace('/rest/v1/', '').split('/')
  return { creator: `${resource}/${id}` }
}

/** Adds the values that the request contains for fields of the new errand. */
function addInitialValues({ values }: ErrandData, errandId: number, fields: Field[], initialValues: ReferenceTypeData) {
  for (const { referenceType, valueTypeId } of fields) {
    // The request names values by reference type, not by field. With `{"TITLE": {...}}` and an
    // error report, field 60 gets the value because its `referenceType` is "TITLE", while field 61
    // has no reference type and field 62 waits for "BUILDING". Entries that match no field are
    // ignored.
    const initialValue = referenceType && initialValues[referenceType]
    if (!initialValue) continue
    // The app may send ids as numbers, but values are kept as text, which the comparisons in the
    // fields' rules rely on.
    const value = String(initialValue.value)
    const searchableValue = String(initialValue.searchableValue)
    values.add({ errandId, valueTypeId, value, searchableValue })
  }
}

function createValueRoutes(data: ErrandData): Routes {
  // The pattern after `:valueTypeId` admits digits only, so `Number` gives a real id in the
  // handlers.
  const valuePath = '/rest/v1/errand/:id/valuetype/:valueTypeId(^\\d+$)/value'
  // Updating and creating share one handler, since `storeValue` finds out by itself whether a
  // value exists.
  const handleNewValue = (request: RouteRequest) => storeValue(data, request)
  return {
    [`GET ${valuePath}`]: ({ params }) => findValue(data, Number(params['id']), Number(params['valueTypeId'])),
    [`PUT ${valuePath}`]: handleNewValue,
    [`PUT ${valuePath}/newdefault`]: handleNewValue,
    [`POST ${valuePath}/newdefault`]: handleNewValue,
    'GET /rest/v1/errand/:id/values': ({ params, query }) => {
      const valueTypeIds = query.getAll('valueTypeIds[]').map(Number)
      const errandId = Number(params['id'])
      // The response has an entry for each requested field. `null` stands for a field without a
      // value, because JSON would leave out an `undefined` one: if neither field 10 nor 12 has a
      // value, the result is `{"10": null, "12": null}`.
      return Object.fromEntries(valueTypeIds.map(id => [id, findValue(data, errandId, id) ?? null]))
    },
    'GET /rest/v1/errandvalue/:id': ({ params }) => data.values.getOrFail(params['id']),
  }
}

/**
 * Updates the value whose id was sent, or else the value of the field in the path. Adds a value if there is none yet.
 */
function storeValue(data: ErrandData, request: RouteRequest): ErrandValue {
  // A part that the request leaves out becomes `null` and overwrites what was stored.
  // `executeFlow` then treats the field as empty.
  const { id, value = null, searchableValue = null } = parseValue(request)
  const errand = data.errands.getOrFail(request.params['id'])
  const valueTypeId = Number(request.params['valueTypeId'])
  // Only the current phase is searched, so `field` can be undefined. That is the case for field
  // 41, which exists only in the dialog of flow 102.
  const field = currentPhaseOf(data, errand).fields.find(candidate => candidate.valueTypeId === valueTypeId)
  // The check has to precede the changes below: when it throws, the stored value stays as it was.
  checkValue(field, value)
  // An id in the request takes precedence, and an unknown one is an error instead of a reason to
  // add a value. Without an id, the errand and the field identify the value.
  const existingValue = id ? data.values.getOrFail(id) : findValue(data, errand.id, valueTypeId)
  // Changes the existing object instead of adding a second one, so the value keeps its id.
  if (existingValue) return Object.assign(existingValue, { value, searchableValue })
  return data.values.add({ errandId: errand.id, valueTypeId, value, searchableValue })
}

/** Parses a value, which the app sends as JSON or as a form. */
function parseValue(request: RouteRequest): Partial<ErrandValue> {
  const isForm = request.headers['content-type']?.includes('form')
  // A form delivers its entries as strings. If a name occurs twice, the last entry counts.
  if (isForm) return Object.fromEntries(new URLSearchParams(request.body.toString()))
  // A request without a body counts as an empty object, which `storeValue` turns into `null`
  // values.
  return (parseJsonBody(request) ?? {}) as Partial<ErrandValue>
}

function createArticleRoutes({ values }: ErrandData): Routes {
  const basePath = '/rest/v1/errand/:id'
  return {
    // An errand has one article table, so the field's id is needed to match the route but isn't
    // passed on.
    [`GET ${basePath}/valuetype/:valueTypeId(^\\d+$)/errandarticletable/datainfo`]: ({ params }) =>
      articleTableInfo(values, Number(params['id'])),
    // The table's id is a fixed part of the path, so this route is
    // ".../errandarticletable/30/addrow". It changes if `articleTableId` does.
    [`POST ${basePath}/errandarticletable/${articleTableId}/addrow`]: ({ params }) => {
      addRow(values, Number(params['id']))
      return true
    },
    [`DELETE ${basePath}/errandarticletable/${articleTableId}/deleterow`]: ({ params, query }) => {
      deleteRow(values, Number(params['id']), Number(query.get('rowIndex')))
      return true
    },
  }
}

function createTypeRoutes(data: ErrandData): Routes {
  const basePath = '/rest/v1/errandtype'
  // Leaves out the phases, which contain functions and patterns that JSON can't represent. The app
  // gets fields and flows through their own routes.
  const typeInfo = ({ phases: _phases, ...type }: ErrandType) => type

  /** Returns the fields of the phase in the query, or of the errand's current phase. */
  function handleFields(request: RouteRequest) {
    const { query } = request
    const errand = errandOf(data, request)
    // The app can ask for a phase that the errand isn't in. Without `phaseTypeId`, the errand's
    // own phase counts.
    const phase = data.phases.getOrFail(query.get('phaseTypeId') ?? errand.currentPhaseTypeId)
    const fields = fieldInfos(data, errand, phase.fields)
    const requestedIds = query.getAll('withinValueTypeIds[]').map(Number)
    // Filtering keeps the order of the phase, whatever the order of the requested ids, and ignores
    // ids that the phase doesn't have. No ids at all means no filter, not an empty result.
    return requestedIds.length === 0 ? fields : fields.filter(({ valueTypeId }) => requestedIds.includes(valueTypeId))
  }

  return {
    [`GET ${basePath}`]: () => data.types.all().map(typeInfo),
    [`GET ${basePath}/:id`]: ({ params }) => typeInfo(data.types.getOrFail(params['id'])),
    [`POST ${basePath}/errorreport/setupdata`]: () => errorReport,
    [`POST ${basePath}/:id/${phaseFields}/datainfo`]: handleFields,
    [`POST ${basePath}/${phaseFields}/errorreport/datainfo`]: handleFields,
  }
}

function createPhaseRoutes(data: ErrandData): Routes {
  const phasePath = '/rest/v1/errandtypephasetype'
  const flowPath = `/rest/v1/${phaseFlows}`
  return {
    [`GET ${phasePath}/:id`]: ({ params }) => {
      // Picks two properties because a phase also holds its fields and flows, with functions that
      // can't be sent.
      const { id, name } = data.phases.getOrFail(params['id'])
      return { id, name }
    },
    [`GET ${phasePath}/:id/${phaseFlows}/info`]: ({ params }) => flowInfos(data.phases.getOrFail(params['id'])),
    // This path has no id of a phase, so the errand in the query decides: its current phase
    // supplies the flows.
    [`GET ${phasePath}/${phaseFlows}/errorreport/info`]: request =>
      flowInfos(currentPhaseOf(data, errandOf(data, request))),
    [`GET ${flowPath}/:flowId(^\\d+$)/${phaseFields}/datainfo`]: request => {
      // Flows without a dialog, such as 101, have no `fields`, and the result is an empty list.
      const { fields = [] } = data.flows.getOrFail(request.params['flowId'])
      return fieldInfos(data, errandOf(data, request), fields)
    },
    // The path doesn't contain the id of a flow, so the response has the fields of the first flow with a dialog.
    [`GET ${flowPath}/${phaseFields}/errorreport/datainfo`]: request => {
      const errand = errandOf(data, request)
      // In phase 1 of repairs this finds flow 102, because 101 comes first but has no fields. A
      // phase without such a flow yields an empty list below.
      const flowWithDialog = currentPhaseOf(data, errand).flows.find(({ fields }) => fields)
      return fieldInfos(data, errand, flowWithDialog?.fields ?? [])
    },
    [`POST /rest/v1/errand/:id/${phaseFlows}/:flowId(^\\d+$)/execute`]: ({ params, query }) => {
      const errand = data.errands.getOrFail(params['id'])
      const flow = data.flows.getOrFail(params['flowId'])
      // `executeFlow` throws if a required field is empty or a question is unconfirmed, so `true`
      // is returned only for a flow that has run. The app confirms a question by repeating the
      // request with `forceExecute=true`.
      executeFlow(data, errand, flow, hasFlag(query, 'forceExecute'))
      return true
    },
  }
}

function createRoleRoutes(): Routes {
  // The roles never change through these routes, so their table isn't part of the data that
  // `reset` restores.
  const roles = new Table(errandRoles)
  return {
    'GET /rest/v1/errandrole': () => roles.all(),
    'GET /rest/v1/errandrole/currentuser': () => roles.all(),
    'GET /rest/v1/errandrole/:id': ({ params }) => roles.getOrFail(params['id']),
  }
}

function createCodeRegistryRoutes(): Routes {
  // Derives one route from each registry's name, so a new entry in `codeRegistries` is reachable
  // without further changes here.
  const routes = Object.entries(codeRegistries).map(([name, entries]) => [
    `POST /rest/v1/${name}coderegistry/uilistdata`,
    () => ({ data: entries }),
  ])
  return Object.fromEntries(routes)
}
