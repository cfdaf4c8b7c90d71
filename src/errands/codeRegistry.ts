/** Fields that offer the entries of a code registry. The type of the errand defines which registry that is. */

import { dataSources } from '../catalogue/dataSources.ts'
import { validRecords } from '../catalogue/responseContent.ts'
import { callServer } from '../catalogue/serverCalls.ts'
import { buildChoiceField } from './choiceFields.ts'
import type { Field } from './field.ts'
import { buildWhenLoaded } from './fieldLoading.ts'

const registries = {
  STANDARDCODEREGISTRY: dataSources.standardCodeRegistries,
  PLANNEDMAINTENANCECODEREGISTRY: dataSources.plannedMaintenanceCodeRegistries,
  INSPECTIONMAINTENANCECODEREGISTRY: dataSources.inspectionMaintenanceCodeRegistries,
  OPERATIONSMANAGEMENTCODEREGISTRY: dataSources.operationsManagementCodeRegistries,
}

/** Returns the catalogue's operations for a kind of code registry, or undefined if the kind is unknown. */
export function getCodeRegistriesBaseUrl(kind: string) {
  return Object.hasOwn(registries, kind) ? registries[kind as keyof typeof registries] : undefined
}

export function buildCodeRegistryField(field: Field, clearRow: () => void): void {
  const kind = `${field.context.errandType?.codeRegistryType}CODEREGISTRY`
  const registry = getCodeRegistriesBaseUrl(kind)
  if (!registry) {
    clearRow()
    console.error('The type of the errand names an unknown code registry.', kind)
    return
  }
  const query = { orderBy: 'code,name', includeStandardCodeRegistry: kind !== 'STANDARDCODEREGISTRY' }
  const fetchEntries = () => callServer(registry.uiListData.getBySearchObject, undefined, query)
  buildWhenLoaded(field, clearRow, fetchEntries, response => {
    // Selecting an entry without an id would delete the stored value.
    const entries = validRecords(response?.data).filter(({ id }) => id != null)
    const choices = entries.map(({ id, code, name }) => ({
      value: id,
      outputValue: [code, name].filter(Boolean).join(' - '),
    }))
    buildChoiceField(field, { choices })
  })
}
