/** The types of errands, with their phases, fields, documents and flows. */

import { createFieldExamples } from './fieldExamples.ts'
import { bilingualText } from './languages.ts'
import type { ErrandType, Field, Phase } from './records.ts'

/** The names of buildings and rooms by their ids, from which users can choose in some fields. */
export interface PlaceNames {
  /**
   * The fields for buildings use this object itself as their choices: the id is what gets stored,
   * the name is what users see.
   */
  buildings: Record<string, string>
  rooms: Record<string, string>
}

/** The `valueTypeId` of the field that contains the article table. */
export const articleTableId = 30

/**
 * Used for the field itself and in the rules of the fields that depend on it, so that they can't
 * drift apart.
 */
const topicFieldId = 12
/**
 * Text, although the field's choices are the numbers 1 to 3: the rules below compare with stored
 * values, which are strings. With a number, `===` would never match.
 */
const lighting = '1'
const furniture = '3'

/**
 * Texts and values belong together by position, so "Furniture" is stored as 3. The values are also
 * the keys of `partsByTopic`. The same object serves the phases of repairs and the dialog of flow
 * 102, so an answer given in one place counts in the others.
 */
const topicField: Field = {
  valueTypeId: topicFieldId,
  valueType: 'SELECT',
  label: 'What is it about',
  outputValue: ['Lighting', 'Heating', 'Furniture'],
  possibleSelectValues: [1, 2, 3],
  isRequired: true,
}
/** The choices of the field "Part", by the value of the topic. */
const partsByTopic: Record<string, string[]> = {
  1: ['Ceiling lamp', 'Desk lamp', 'Switch'],
  2: ['Radiator', 'Thermostat'],
  3: ['Chair', 'Desk', 'Cupboard'],
}
const urgencyField: Field = {
  valueTypeId: 16,
  valueType: 'RADIOBUTTON_HORIZONTAL',
  label: 'Urgency',
  outputValue: ['Today', 'This week', 'Some time'],
  possibleSelectValues: ['1', '2', '3'],
}

/**
 * Creates the fields of repairs. The value of the field "What is it about" decides which of the other fields are
 * visible, and which choices they have.
 */
function createRepairFields({ buildings, rooms }: PlaceNames): Field[] {
  // The order matters beyond the layout: a flow reports the first required field that is empty.
  // With nothing filled in, that is field 10, and then field 12.
  return [
    {
      valueTypeId: 9,
      valueType: 'HEADER2',
      label: bilingualText('The fault', 'Felet'),
      outputValue: bilingualText('Say what you see.', 'Skriv vad du ser.'),
    },
    {
      valueTypeId: 10,
      valueType: 'TEXT',
      label: bilingualText('What is wrong', 'Vad är fel'),
      isRequired: true,
      rejectedText: /\?/,
      referenceType: 'TITLE',
      readonlyInFinishedPhase: true,
    },
    { valueTypeId: 11, valueType: 'TEXTAREA', label: 'Description', readonlyInFinishedPhase: true },
    topicField,
    {
      valueTypeId: 13,
      valueType: 'TEXT',
      label: 'Lamp type',
      dependsOn: [topicFieldId],
      // `isValid` means visible here, and hidden fields are exempt from the check for required
      // values. While no topic is chosen, the comparison fails and the field stays hidden.
      adaptToValues: getValue => ({ isValid: getValue(topicFieldId) === lighting }),
    },
    {
      valueTypeId: 14,
      valueType: 'BOOLEAN',
      label: 'Is it dangerous',
      dependsOn: [topicFieldId],
      // The reverse of the rule for the lamp type: this field is visible until furniture is
      // chosen, so also while there is no topic.
      adaptToValues: getValue => ({ isValid: getValue(topicFieldId) !== furniture }),
    },
    {
      valueTypeId: 15,
      valueType: 'SELECT',
      label: 'Part',
      dependsOn: [topicFieldId],
      adaptToValues(getValue) {
        // Without a topic, or with an unknown one, both lists are empty. Topic "2" offers
        // "Radiator" and "Thermostat", stored as "radiator" and "thermostat". As the stored value
        // is derived from the name, renaming a part detaches the values that are already stored.
        const parts = partsByTopic[getValue(topicFieldId) ?? ''] ?? []
        return { outputValue: parts, possibleSelectValues: parts.map(name => name.toLowerCase()) }
      },
    },
    urgencyField,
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
    // The stored value of errand 17 isn't among these choices.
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
    { valueTypeId: articleTableId, valueType: 'ARTICLETABLE', label: 'Articles' },
    { valueTypeId: 31, valueType: 'ERRORREPORTHANDLERBUTTON' },
  ]
}

/**
 * Missing from phase 1, so work can start without it. In phase 2 it is required by flow 201 and
 * also by flow 202, because "FINISH" and "DIRECT" both check the fields of the phase that the
 * errand is leaving.
 */
const resultField: Field = { valueTypeId: 40, valueType: 'TEXTAREA', label: 'What was done', isRequired: true }

function createRepairPhases(placeNames: PlaceNames): Phase[] {
  // The three phases share these fields with their ids. Values are found by errand and field, not
  // by phase, so what users enter in phase 1 is still there in phases 2 and 3.
  const fields = createRepairFields(placeNames)
  // Not the same as field 21, which has the same label. It occurs only in the dialog of flow 102,
  // which checks its own fields alone: that flow needs values for fields 12 and 41, but not for
  // the title, field 10.
  const supplierField: Field = { valueTypeId: 41, valueType: 'TEXT', label: 'Supplier', isRequired: true }
  return [
    {
      id: 1,
      name: 'Reported',
      fields,
      documents: [
        { documentFileId: 1, name: bilingualText('House rules.pdf', 'Ordningsregler.pdf') },
        { documentFileId: 2, name: 'Fjord.png' },
      ],
      flows: [
        { id: 101, label: bilingualText('Start work', 'Börja arbeta'), flowActionType: 'DIRECT', nextPhaseId: 2 },
        {
          id: 102,
          label: 'Send to a supplier',
          flowActionType: 'DIALOG',
          nextPhaseId: 2,
          flowActionHeader: bilingualText('Who takes care of it?', 'Vem tar hand om det?'),
          flowActionOkButtonLabel: 'Send',
          fields: [topicField, urgencyField, supplierField],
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
      fields: [...fields, resultField],
      flows: [
        { id: 201, label: 'Finish', flowActionType: 'FINISH', nextPhaseId: 3 },
        { id: 202, label: 'Back to the reported ones', flowActionType: 'DIRECT', nextPhaseId: 1 },
        { id: 203, label: 'Close', flowActionType: 'CLOSE' },
      ],
    },
    {
      id: 3,
      name: 'Done',
      isFinished: true,
      fields: [...fields, { ...resultField, readonlyInFinishedPhase: true }],
      flows: [
        { id: 301, label: 'Open again', flowActionType: 'DIRECT', forFinishedPhase: true, nextPhaseId: 2 },
        { id: 302, label: 'Close', flowActionType: 'CLOSE' },
      ],
    },
  ]
}

/**
 * Creates three groups with all types of fields. The first group gets values (`initialErrands.ts`), the second one is
 * empty, and the fields of the third one are empty and required.
 */
function createExampleFields({ buildings, rooms }: PlaceNames): Field[] {
  const examples = createFieldExamples(buildings, rooms)
  return ['Filled', 'Empty', 'Required'].flatMap((title, groupIndex) => {
    // The groups start at 100, 200 and 300. The header takes that number and the examples follow,
    // so the third example has the ids 103, 203 and 303. A group has room for 99 examples before
    // its ids reach the next header.
    const groupId = 100 * (groupIndex + 1)
    // `example` is a value and not a property of a field, so it is taken out here.
    const fields = examples.map(({ example: _example, ...field }, index) => ({
      ...field,
      valueTypeId: groupId + index + 1,
      isRequired: title === 'Required',
    }))
    return [{ valueTypeId: groupId, valueType: 'HEADER1', label: title }, ...fields]
  })
}

/** The id of the first field with an example value. The others follow in the order of the examples. */
export const firstExampleFieldId = 101

/**
 * The routes look up phases and flows by id alone, without the type, so these ids have to be
 * unique across the types. A `nextPhaseId` must be the id of an existing phase, and the first
 * phase of a type is where new errands start.
 */
export function createErrandTypes(placeNames: PlaceNames): ErrandType[] {
  return [
    { id: 1, name: 'Repair', codeRegistryType: 'STANDARD', phases: createRepairPhases(placeNames) },
    {
      id: 2,
      name: 'Every kind of field',
      codeRegistryType: 'PLANNEDMAINTENANCE',
      phases: [{ id: 11, name: 'Open', fields: createExampleFields(placeNames), flows: [] }],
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
              possibleSelectValues: placeNames.buildings,
              referenceType: 'BUILDING',
            },
          ],
          flows: [{ id: 601, label: 'Send', flowActionType: 'DIRECT', nextPhaseId: 32 }],
        },
        { id: 32, name: 'Sent', isFinished: true, fields: [], flows: [] },
      ],
    },
  ]
}

/** The type and role of error reports, which users can create from another errand. */
export const errorReport = { errandTypeId: 4, errandTypeName: 'Error report', roleId: 2 }

/**
 * `errorReport` refers to the role with id 2, so the two have to change together.
 */
export const errandRoles = [
  { id: 1, uid: 'errandrole-1', name: 'Caretaker' },
  { id: 2, uid: 'errandrole-2', name: 'Reporter' },
]
