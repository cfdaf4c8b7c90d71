/** The registries of action codes. Each kind of maintenance has a registry of its own. */

const standardCodes = [
  { id: 1, code: 'E1', name: 'Check cable', name2: 'Electricity' },
  { id: 2, code: 'E2', name: 'Change lamp', name2: 'Electricity' },
  { id: 3, code: 'V1', name: 'Bleed radiator', name2: 'Heating' },
]

/** Creates variants of the standard codes, which refer to the original codes. */
const createVariants = (prefix: string) =>
  standardCodes.map(entry => ({ ...entry, code: `${prefix}-${entry.code}`, standardCodeRegistry: entry }))

export const codeRegistries: Record<string, object[]> = {
  standard: standardCodes,
  plannedmaintenance: createVariants('P'),
  inspectionmaintenance: createVariants('I'),
  operationsmanagement: createVariants('O').map(entry => ({ ...entry, standardCodeRegistry: null })),
}
