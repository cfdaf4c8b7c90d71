/** The types of the errands' data. Most fields have the names under which the server returns them. */

/** Returns the value that is stored for a field of the errand. */
export type GetStoredValue = (valueTypeId: number) => string | undefined

/** The properties of a field that can depend on the values of other fields. */
export interface FieldDisplay {
  label?: string | null
  /** The texts of the choices, or the text of a field that can't be edited. */
  outputValue?: string | string[]
  /** The values of the choices, or their texts by value. */
  possibleSelectValues?: (string | number)[] | Record<string, string>
  /** Whether the field is visible. */
  isValid?: boolean
}

export interface Field extends FieldDisplay {
  /** The id of the field. */
  valueTypeId: number
  valueType: string
  extras?: string
  isRequired?: boolean
  readonly?: boolean
  readonlyOnForcedEdit?: boolean
  readonlyInFinishedPhase?: boolean
  readonlyFromRegisterApplication?: boolean
  refreshOnUpdate?: boolean
  /** The kind of information in the field. New errands get the values for it from the entity that they belong to. */
  referenceType?: string
  /** The ids of the fields that this field depends on. */
  dependsOn?: number[]
  /** Returns the properties that depend on other fields. */
  adaptToValues?(getValue: GetStoredValue): FieldDisplay
  /** The server rejects texts that match this expression. */
  rejectedText?: RegExp
}

/** A button that moves the errand to its next phase or does something else with it. */
export interface Flow {
  id: number
  /** A text, or JSON with a text for each language. */
  label: string
  flowActionType: 'DELETE' | 'CLOSE' | 'FORCEDEDIT' | 'SCRIPT' | 'DIRECT' | 'FINISH' | 'DIALOG'
  forFinishedPhase?: boolean
  nextPhaseId?: number
  /** The question that the user has to confirm first. */
  question?: string
  /** The title of the flow's dialog. */
  flowActionHeader?: string
  flowActionOkButtonLabel?: string
  /** The fields in the flow's dialog. */
  fields?: Field[]
}

export interface Phase {
  id: number
  name: string
  isFinished?: boolean
  fields: Field[]
  flows: Flow[]
  documents?: { documentFileId: number; name: string }[]
}

export interface ErrandType {
  id: number
  name: string
  codeRegistryType: 'STANDARD' | 'PLANNEDMAINTENANCE' | 'INSPECTIONMAINTENANCE' | 'OPERATIONSMANAGEMENT'
  isInspectionType?: boolean
  phases: Phase[]
}

export interface Errand {
  id: number
  uid: string
  name: string
  typeId: number
  currentPhaseTypeId: number
  origin: string | null
  readByUserInCurrentPhase: boolean
  /** The entity from which the errand was created, such as "surveyinstance/1". */
  creator?: string
  /** The values that came with the request to create the errand. */
  referenceTypeData?: ReferenceTypeData
}

/** Initial values of an errand by the `referenceType` of their fields. */
export type ReferenceTypeData = Record<string, { value: unknown; searchableValue: unknown }>

/** The value of a field, or of a cell in the article table. */
export interface ErrandValue {
  id: number
  errandId: number
  valueTypeId: number
  value: string | null
  /** The text that the app shows for the value. */
  searchableValue: string | null
  /** The row in the article table. Only cells have one. */
  rowIndex?: number
}
