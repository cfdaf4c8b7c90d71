/** The registries of codes, each with the codes of its kind of work. */
const standard = [
  { id: 1, code: 'E1', name: 'Check cable', name2: 'Electricity' },
  { id: 2, code: 'E2', name: 'Change lamp', name2: 'Electricity' },
  { id: 3, code: 'V1', name: 'Bleed radiator', name2: 'Heating' },
]

export const codeRegistries: Record<string, object[]> = {
  standard,
  plannedmaintenance: standard.map(entry => ({ ...entry, code: `P-${entry.code}`, standardCodeRegistry: entry })),
  inspectionmaintenance: standard.map(entry => ({ ...entry, code: `I-${entry.code}`, standardCodeRegistry: entry })),
  operationsmanagement: standard.map(entry => ({ ...entry, code: `O-${entry.code}`, standardCodeRegistry: null })),
}
