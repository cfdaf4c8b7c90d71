/** Fields that offer the entries of a code registry. Which one, the errand's type tells. */

import { dataSources } from '../catalogue/dataSources.ts'
import { validRecords } from '../catalogue/responseContent.ts'
import { callServer } from '../catalogue/serverCalls.ts'
import { buildChoiceField } from './choiceFields.ts'
import { buildWhenLoaded, type Field } from './field.ts'

const registries = {
  STANDARDCODEREGISTRY: dataSources.standardCodeRegistries,
  PLANNEDMAINTENANCECODEREGISTRY: dataSources.plannedMaintenanceCodeRegistries,
  INSPECTIONMAINTENANCECODEREGISTRY: dataSources.inspectionMaintenanceCodeRegistries,
  OPERATIONSMANAGEMENTCODEREGISTRY: dataSources.operationsManagementCodeRegistries,
}

/** The section of the catalogue for a kind of code registry; nothing for any other text. */
export function getCodeRegistriesBaseUrl(kind: string) {
  return Object.hasOwn(registries, kind) ? registries[kind as keyof typeof registries] : undefined
}

export function buildCodeRegistryField(field: Field, clear: () => void): void {
  const kind = `${field.frame.errandType?.codeRegistryType}CODEREGISTRY`
  const registry = getCodeRegistriesBaseUrl(kind)
  if (!registry) {
    clear()
    console.error('The errand’s type names no code registry that is known.', kind)
    return
  }
  const query = { orderBy: 'code,name', includeStandardCodeRegistry: kind !== 'STANDARDCODEREGISTRY' }
  const askRegistry = () => callServer(registry.uiListData.getBySearchObject, undefined, query)
  buildWhenLoaded(field, clear, askRegistry, answer => {
    // To choose an entry without an id would empty the field.
    const entries = validRecords(answer?.data).filter(({ id }) => id != null)
    const choices = entries.map(({ id, code, name }) => ({
      value: id,
      outputValue: [code, name].filter(Boolean).join(' - '),
    }))
    buildChoiceField(field, { choices })
  })
}
