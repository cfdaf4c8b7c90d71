/** Errands that live: their fields follow what is stored, and flows take them from phase to phase. */
import type { Store } from '../dataManager/store.ts'
import { Refusal } from '../http/answers.ts'
import { type Call, parseJson, type Routes } from '../http/call.ts'
import { resource } from '../tables/resource.ts'
import { Table } from '../tables/table.ts'
import { addRow, articleTableInfo, deleteRow, isCell } from './articles.ts'
import { codeRegistries } from './codeRegistries.ts'
import { articleTable, describeErrandTypes, errandRoles, errorReport } from './errandTypes.ts'
import { checkText, fieldInfos } from './fieldInfos.ts'
import { firstErrands, firstValues } from './firstErrands.ts'
import type { Errand, ErrandValue, Field, Flow, Phase } from './records.ts'
import { inEnglish, readsLanguages } from './texts.ts'

/** Whatever an errand can be made from. */
const creators = ['errand', 'operationsmanagementtaskinstance', 'cleaningworkshiftinstance', 'surveyinstance']

export function errandRoutes({ buildings, workspaces }: Store): { routes: Routes; reset(): void } {
  const namesOf = (rows: { id: number; name: string }[]) => Object.fromEntries(rows.map(({ id, name }) => [id, name]))
  const choices = { buildings: namesOf(buildings.all()), rooms: namesOf(workspaces.all().slice(0, 3000)) }
  const types = describeErrandTypes(choices)
  const phases = types.flatMap(type => type.phases)
  const flows = phases.flatMap(phase => phase.flows)
  const errands = new Table(firstErrands)
  const values = new Table(firstValues(choices))

  const byId = <T extends { id: number }>(list: T[], id: string | number | null | undefined): T => {
    const found = list.find(item => item.id === Number(id))
    if (!found) throw new Refusal(404, `There is no entity "${id}".`)
    return found
  }
  const errandOf = ({ params, query }: Call) => errands.find(query.get('errandId') ?? params['id'])
  const phaseOf = (errand: Errand) => byId(phases, errand.currentPhaseTypeId)
  const storedIn = (errandId: number, valueTypeId: number) =>
    values.all().find(value => value.errandId === errandId && value.valueTypeId === valueTypeId && !isCell(value))

  function infosOf(fields: Field[], { id }: Errand) {
    const stored = (valueTypeId: number) => storedIn(id, valueTypeId)?.value || undefined
    return fieldInfos(fields, stored, valueTypeId => storedIn(id, valueTypeId)?.id)
  }

  const phaseFields = (call: Call) => {
    const errand = errandOf(call)
    const phase = byId(phases, call.query.get('phaseTypeId') ?? errand.currentPhaseTypeId)
    const wanted = call.query.getAll('withinValueTypeIds[]').map(Number)
    const infos = infosOf(phase.fields, errand)
    return wanted.length === 0 ? infos : infos.filter(({ valueTypeId }) => wanted.includes(valueTypeId))
  }

  const dataInfo = ({ id, typeId, currentPhaseTypeId, origin, name }: Errand) => {
    const { isFinished = false } = byId(phases, currentPhaseTypeId)
    const typeName = byId(types, typeId).name
    return { id, name, typeId, typeName, currentPhaseTypeId, finished: isFinished, origin, usePictureButton: true }
  }

  const flowInfos = (phase: Phase) => phase.flows.map(({ fields: _fields, leadsTo: _leadsTo, ...flow }) => flow)

  function storeValue({ params, bytes, headers, ...call }: Call) {
    const isForm = headers['content-type']?.includes('form')
    const sent = isForm
      ? Object.fromEntries(new URLSearchParams(bytes.toString()))
      : parseJson({ params, bytes, headers, ...call })
    const { id, value = null, searchableValue = null } = (sent ?? {}) as Partial<ErrandValue>
    const errand = errands.find(params['id'])
    const valueTypeId = Number(params['valueTypeId'])
    checkText(
      phaseOf(errand).fields.find(field => field.valueTypeId === valueTypeId),
      value,
    )
    const known = id ? values.find(id) : storedIn(errand.id, valueTypeId)
    if (known) return Object.assign(known, { value, searchableValue })
    return values.add({ errandId: errand.id, valueTypeId, value, searchableValue })
  }

  function execute({ params, query }: Call) {
    const errand = errands.find(params['id'])
    const flow = byId(flows, params['flowId'])
    const fields = [...(flow.fields ?? []), ...(flow.flowActionType === 'DIALOG' ? [] : phaseOf(errand).fields)]
    checkRequired(flow, infosOf(fields, errand), errand)
    if (flow.question && query.get('forceExecute') !== 'true') {
      throw new Refusal(400, 'It needs a confirmation.', { errorType: 'UNCONFIRMED', message: flow.question })
    }
    if (flow.flowActionType === 'DELETE') errands.remove(errand)
    if (flow.leadsTo) errand.currentPhaseTypeId = flow.leadsTo
    errand.readByUserInCurrentPhase = true
    return true
  }

  function checkRequired({ flowActionType }: Flow, infos: ReturnType<typeof infosOf>, { id }: Errand) {
    if (!['DIRECT', 'FINISH', 'DIALOG'].includes(flowActionType)) return
    const missing = infos.find(info => info.isRequired && info.isValid && !storedIn(id, info.valueTypeId)?.value)
    if (!missing) return
    throw new Refusal(400, `The field ${missing.valueTypeId} is empty.`, {
      errorType: 'MISSING_REQUIRED_VARIABLE_VALUE',
      referenceId: missing.valueTypeId,
    })
  }

  /** The values that came along fill the fields of their kind. */
  function create({ query, params, path }: Call) {
    const type = byId(types, query.get('typeId'))
    const [phase] = type.phases
    const referenceTypeData = JSON.parse(query.get('referenceTypeData') || '{}') as Errand['referenceTypeData'] & object
    const errand = errands.add({
      uid: `errand-${Date.now()}`,
      name: type.name,
      typeId: type.id,
      currentPhaseTypeId: phase!.id,
      origin: null,
      readByUserInCurrentPhase: true,
      ...(params['id'] && { creator: path.split('/').slice(3, 5).join('/') }),
      referenceTypeData,
    })
    for (const { referenceType, valueTypeId } of phase!.fields) {
      const given = referenceType && referenceTypeData[referenceType]
      if (!given) continue
      const [value, searchableValue] = [String(given.value), String(given.searchableValue)]
      values.add({ errandId: errand.id, valueTypeId, value, searchableValue })
    }
    return errand
  }

  const errand = '/rest/v1/errand'
  const value = `${errand}/:id/valuetype/:valueTypeId(^\\d+$)/value`
  const fieldsOfPhase = 'errandtypevisiblevaluetypeofphasetype'
  const flowPath = 'errandtypephasetypeflow'
  const routes: Routes = {
    ...resource(errand, errands),
    [`GET ${errand}/datainfo`]: () => errands.all().map(dataInfo),
    [`GET ${errand}/:id/datainfo`]: call => dataInfo(errandOf(call)),
    [`GET ${errand}/:id/errorreport/datainfo`]: call => dataInfo(errandOf(call)),
    [`POST ${errand}/newdefault`]: create,
    [`GET ${value}`]: ({ params }) => storedIn(Number(params['id']), Number(params['valueTypeId'])),
    [`PUT ${value}`]: storeValue,
    [`PUT ${value}/newdefault`]: storeValue,
    [`POST ${value}/newdefault`]: storeValue,
    [`GET ${errand}/:id/values`]: ({ params, query }) => {
      const ids = query.getAll('valueTypeIds[]').map(Number)
      return Object.fromEntries(ids.map(id => [id, storedIn(Number(params['id']), id) ?? null]))
    },
    'GET /rest/v1/errandvalue/:id': ({ params }) => values.find(params['id']),
    [`GET ${errand}/:id/valuetype/:valueTypeId(^\\d+$)/errandarticletable/datainfo`]: ({ params }) =>
      articleTableInfo(values.all(), Number(params['id'])),
    [`POST ${errand}/:id/errandarticletable/${articleTable}/addrow`]: ({ params }) => {
      addRow(values, Number(params['id']))
      return true
    },
    [`DELETE ${errand}/:id/errandarticletable/${articleTable}/deleterow`]: ({ params, query }) => {
      deleteRow(values, Number(params['id']), Number(query.get('rowIndex')))
      return true
    },
    [`GET ${errand}/:id/erranddocument`]: ({ query }) => byId(phases, query.get('phaseTypeId')).documents ?? [],
    [`POST ${errand}/:id/${flowPath}/:flowId(^\\d+$)/execute`]: execute,

    'GET /rest/v1/errandtype': () => types.map(({ phases: _phases, ...type }) => type),
    'GET /rest/v1/errandtype/:id': ({ params }) => {
      const { phases: _phases, ...type } = byId(types, params['id'])
      return type
    },
    'POST /rest/v1/errandtype/errorreport/setupdata': () => errorReport,
    [`POST /rest/v1/errandtype/:id/${fieldsOfPhase}/datainfo`]: phaseFields,
    [`POST /rest/v1/errandtype/${fieldsOfPhase}/errorreport/datainfo`]: phaseFields,
    'GET /rest/v1/errandtypephasetype/:id': ({ params }) => {
      const { id, name } = byId(phases, params['id'])
      return { id, name }
    },
    [`GET /rest/v1/errandtypephasetype/:id/${flowPath}/info`]: ({ params }) => flowInfos(byId(phases, params['id'])),
    [`GET /rest/v1/errandtypephasetype/${flowPath}/errorreport/info`]: call => flowInfos(phaseOf(errandOf(call))),
    [`GET /rest/v1/${flowPath}/:flowId(^\\d+$)/${fieldsOfPhase}/datainfo`]: call =>
      infosOf(byId(flows, call.params['flowId']).fields ?? [], errandOf(call)),
    // The error report has one dialog at most.
    [`GET /rest/v1/${flowPath}/${fieldsOfPhase}/errorreport/datainfo`]: call => {
      const errandOfCall = errandOf(call)
      return infosOf(phaseOf(errandOfCall).flows.find(({ fields }) => fields)?.fields ?? [], errandOfCall)
    },
    'GET /rest/v1/errandrole': () => errandRoles,
    'GET /rest/v1/errandrole/currentuser': () => errandRoles,
    'GET /rest/v1/errandrole/:id': ({ params }) => byId(errandRoles, params['id']),
  }
  for (const creator of creators) routes[`POST /rest/v1/${creator}/:id/errand/newdefault`] = create
  for (const [kind, data] of Object.entries(codeRegistries)) {
    routes[`POST /rest/v1/${kind}coderegistry/uilistdata`] = () => ({ data })
  }
  for (const [name, route] of Object.entries(routes)) {
    routes[name] = call => (readsLanguages(call) ? route(call) : inEnglish(route(call)))
  }
  return {
    routes,
    reset() {
      errands.reset()
      values.reset()
    },
  }
}
