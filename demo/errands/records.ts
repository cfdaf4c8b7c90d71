/** How errands are set up, and what is stored of them. */

/** What is stored in the errand's fields, by the ids of their value types. */
export type Stored = (valueTypeId: number) => string | undefined

/** What the app shows of a field, as far as it isn't worked out (`fieldInfos.ts`). */
export interface Shown {
  label?: string | null
  outputValue?: string | string[]
  possibleSelectValues?: (string | number)[] | Record<string, string>
  isValid?: boolean
}

export interface Field extends Shown {
  valueTypeId: number
  valueType: string
  extras?: string
  isRequired?: boolean
  readonly?: boolean
  readonlyOnForcedEdit?: boolean
  readonlyInFinishedPhase?: boolean
  readonlyFromRegisterApplication?: boolean
  refreshOnUpdate?: boolean
  referenceType?: string
  /** The fields whose values this one follows. */
  follows?: number[]
  /** What becomes of it by the values that are stored. */
  adapt?(stored: Stored): Shown
  /** What the server doesn't take. */
  refuses?: RegExp
}

export interface Flow {
  id: number
  /** A text, or JSON with one for each language. */
  label: string
  flowActionType: 'DELETE' | 'CLOSE' | 'FORCEDEDIT' | 'SCRIPT' | 'DIRECT' | 'FINISH' | 'DIALOG'
  forFinishedPhase?: boolean
  /** The phase that follows. */
  leadsTo?: number
  /** Asked before it is done. */
  question?: string
  /** Of a dialog. */
  flowActionHeader?: string
  flowActionOkButtonLabel?: string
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
  /** What the errand was made from: the entity, and the values that came with it. */
  creator?: string
  referenceTypeData?: Record<string, { value: unknown; searchableValue: unknown }>
}

export interface ErrandValue {
  id: number
  errandId: number
  valueTypeId: number
  value: string | null
  searchableValue: string | null
  /** Its place, where it is the cell of an article table. */
  rowIndex?: number
}
