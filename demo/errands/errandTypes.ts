/** The organisation's types of errands, with the fields, documents and flows of their phases. */
import { kindsOfField } from './kinds.ts'
import type { ErrandType, Field, Phase } from './records.ts'
import { bothLanguages } from './texts.ts'

/** The ids of entities with what a choice shows of them. */
export interface Choices {
  buildings: Record<string, string>
  rooms: Record<string, string>
}

const kind: Field = {
  valueTypeId: 12,
  valueType: 'SELECT',
  label: 'What is it about',
  outputValue: ['Lighting', 'Heating', 'Furniture'],
  possibleSelectValues: [1, 2, 3],
  isRequired: true,
}
const parts: Record<string, string[]> = {
  1: ['Ceiling lamp', 'Desk lamp', 'Switch'],
  2: ['Radiator', 'Thermostat'],
  3: ['Chair', 'Desk', 'Cupboard'],
}
const urgency: Field = {
  valueTypeId: 16,
  valueType: 'RADIOBUTTON_HORIZONTAL',
  label: 'Urgency',
  outputValue: ['Today', 'This week', 'Some time'],
  possibleSelectValues: ['1', '2', '3'],
}

export const articleTable = 30

function repairFields({ buildings, rooms }: Choices): Field[] {
  return [
    {
      valueTypeId: 9,
      valueType: 'HEADER2',
      label: bothLanguages('The fault', 'Felet'),
      outputValue: bothLanguages('Say what you see.', 'Skriv vad du ser.'),
    },
    {
      valueTypeId: 10,
      valueType: 'TEXT',
      label: bothLanguages('What is wrong', 'Vad är fel'),
      isRequired: true,
      refuses: /\?/,
      referenceType: 'TITLE',
      readonlyInFinishedPhase: true,
    },
    { valueTypeId: 11, valueType: 'TEXTAREA', label: 'Description', readonlyInFinishedPhase: true },
    kind,
    {
      valueTypeId: 13,
      valueType: 'TEXT',
      label: 'Lamp type',
      follows: [12],
      adapt: stored => ({ isValid: stored(12) === '1' }),
    },
    {
      valueTypeId: 14,
      valueType: 'BOOLEAN',
      label: 'Is it dangerous',
      follows: [12],
      adapt: stored => ({ isValid: stored(12) !== '3' }),
    },
    {
      valueTypeId: 15,
      valueType: 'SELECT',
      label: 'Part',
      follows: [12],
      adapt(stored) {
        const names = parts[stored(12) ?? ''] ?? []
        return { outputValue: names, possibleSelectValues: names.map(name => name.toLowerCase()) }
      },
    },
    urgency,
    {
      valueTypeId: 17,
      valueType: 'BUILDING',
      label: 'Building',
      possibleSelectValues: buildings,
      referenceType: 'BUILDING',
    },
    {
      valueTypeId: 18,
      valueType: 'ROOM',
      label: 'Rooms',
      possibleSelectValues: rooms,
      extras: '{"type":"MULTISELECT"}',
      referenceType: 'ROOM',
    },
    { valueTypeId: 19, valueType: 'DATE', label: 'Wanted by' },
    {
      valueTypeId: 20,
      valueType: 'TEXT',
      label: 'Order number (saving it loads the errand again)',
      refreshOnUpdate: true,
    },
    // What is stored here was offered once.
    {
      valueTypeId: 21,
      valueType: 'SELECT',
      label: 'Supplier',
      outputValue: ['Nord', 'Syd'],
      possibleSelectValues: [4, 5],
    },
    { valueTypeId: 22, valueType: 'CODEREGISTRY', label: 'Action code', readonlyFromRegisterApplication: true },
    { valueTypeId: 23, valueType: 'TEXT', label: 'Locked until it is edited', readonly: true },
    { valueTypeId: 29, valueType: 'LINE' },
    { valueTypeId: articleTable, valueType: 'ARTICLETABLE', label: 'Articles' },
    { valueTypeId: 31, valueType: 'ERRORREPORTHANDLERBUTTON' },
  ]
}

const done: Field = { valueTypeId: 40, valueType: 'TEXTAREA', label: 'What was done', isRequired: true }

function repairPhases(choices: Choices): Phase[] {
  const fields = repairFields(choices)
  const supplier: Field = { valueTypeId: 41, valueType: 'TEXT', label: 'Supplier', isRequired: true }
  return [
    {
      id: 1,
      name: 'Reported',
      fields,
      documents: [
        { documentFileId: 1, name: bothLanguages('House rules.pdf', 'Ordningsregler.pdf') },
        { documentFileId: 2, name: 'Fjord.png' },
      ],
      flows: [
        { id: 101, label: bothLanguages('Start work', 'Börja arbeta'), flowActionType: 'DIRECT', leadsTo: 2 },
        {
          id: 102,
          label: 'Send to a supplier',
          flowActionType: 'DIALOG',
          leadsTo: 2,
          flowActionHeader: bothLanguages('Who takes care of it?', 'Vem tar hand om det?'),
          flowActionOkButtonLabel: 'Send',
          fields: [kind, urgency, supplier],
        },
        {
          id: 103,
          label: 'Remind',
          flowActionType: 'SCRIPT',
          question: 'A reminder went out today. Send another one?',
        },
        { id: 104, label: 'Edit locked fields', flowActionType: 'FORCEDEDIT' },
        { id: 105, label: 'Close', flowActionType: 'CLOSE' },
        { id: 106, label: 'Delete', flowActionType: 'DELETE' },
      ],
    },
    {
      id: 2,
      name: 'In progress',
      fields: [...fields, done],
      flows: [
        { id: 201, label: 'Finish', flowActionType: 'FINISH', leadsTo: 3 },
        { id: 202, label: 'Back to the reported ones', flowActionType: 'DIRECT', leadsTo: 1 },
        { id: 203, label: 'Close', flowActionType: 'CLOSE' },
      ],
    },
    {
      id: 3,
      name: 'Done',
      isFinished: true,
      fields: [...fields, { ...done, readonlyInFinishedPhase: true }],
      flows: [
        { id: 301, label: 'Open again', flowActionType: 'DIRECT', forFinishedPhase: true, leadsTo: 2 },
        { id: 302, label: 'Close', flowActionType: 'CLOSE' },
      ],
    },
  ]
}

/** Every kind three times: filled, empty, and empty though required. */
function allKinds({ buildings, rooms }: Choices): Field[] {
  const kinds = kindsOfField(buildings, rooms)
  return ['Filled', 'Empty', 'Required'].flatMap((title, group) => [
    { valueTypeId: 100 * (group + 1), valueType: 'HEADER1', label: title },
    ...kinds.map(({ value, ...field }, index) => ({
      ...field,
      valueTypeId: 100 * (group + 1) + index + 1,
      isRequired: title === 'Required',
    })),
  ])
}

export function describeErrandTypes(choices: Choices): ErrandType[] {
  return [
    { id: 1, name: 'Repair', codeRegistryType: 'STANDARD', phases: repairPhases(choices) },
    {
      id: 2,
      name: 'Every kind of field',
      codeRegistryType: 'PLANNEDMAINTENANCE',
      phases: [{ id: 11, name: 'Open', fields: allKinds(choices), flows: [] }],
    },
    {
      id: 3,
      name: 'Inspection',
      codeRegistryType: 'INSPECTIONMAINTENANCE',
      isInspectionType: true,
      phases: [
        {
          id: 21,
          name: 'Inspection',
          fields: [{ valueTypeId: 50, valueType: 'TEXTAREA', label: 'Remarks' }],
          flows: [{ id: 501, label: 'Close', flowActionType: 'CLOSE' }],
        },
      ],
    },
    {
      id: 4,
      name: 'Error report',
      codeRegistryType: 'STANDARD',
      phases: [
        {
          id: 31,
          name: 'New',
          fields: [
            { valueTypeId: 60, valueType: 'TEXT', label: 'What is wrong', isRequired: true, referenceType: 'TITLE' },
            { valueTypeId: 61, valueType: 'TEXTAREA', label: 'Description' },
            {
              valueTypeId: 62,
              valueType: 'BUILDING',
              label: 'Building',
              possibleSelectValues: choices.buildings,
              referenceType: 'BUILDING',
            },
          ],
          flows: [{ id: 601, label: 'Send', flowActionType: 'DIRECT', leadsTo: 32 }],
        },
        { id: 32, name: 'Sent', isFinished: true, fields: [], flows: [] },
      ],
    },
  ]
}

/** How people report a follow-up: as an errand of this type, in this role. */
export const errorReport = { errandTypeId: 4, errandTypeName: 'Error report', roleId: 2 }

export const errandRoles = [
  { id: 1, uid: 'errandrole-1', name: 'Caretaker' },
  { id: 2, uid: 'errandrole-2', name: 'Reporter' },
]
