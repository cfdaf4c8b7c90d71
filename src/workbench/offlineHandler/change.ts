/** Defines the changes that the handler stores. The head of `handler.ts` explains their states. */
import type { Id } from '../../core/ids.ts'

/** A call of an operation that changes data. */
export interface WriteCall {
  /** The number of the operation, one of `cbids`. */
  CBID: number
  args: WriteArguments
}

/** A record on the server, or the fields of it that a change sets. */
export interface ServerRecord {
  id?: Id
  [fieldName: string]: unknown
}

/** The content of a `FormData`, which can't be stored in a database itself. */
export type FormEntries = [name: string, value: string | Blob][]

/** The arguments of all operations that change data. Each operation has only some of them. */
export interface WriteArguments {
  activityId?: Id
  statusId?: Id
  specialDone?: boolean
  surveyInstanceObjectId?: Id
  submitData?: object | null
  cleaningActivity?: ServerRecord
  qualityControl?: ServerRecord
  galleryImageFileId?: Id
  galleryImageFile?: ServerRecord
  formData?: FormEntries
}

/** A change that the user has made, as it is stored in the database. */
export interface Change extends WriteCall {
  /** Changes are uploaded in the order of their numbers. */
  number: number
  state: 'waiting' | 'refused' | 'unverified'
  /** The temporary id of a new picture. Other changes don't have it. */
  newPictureId?: string
  /** Set before the first request. From then on the server may have the change, even if no response has arrived. */
  wasSent?: boolean
  /** For new pictures: the ids of the pictures with the same name that were on the server before the first request. */
  sameNamePictureIds?: Id[]
  /** How often the upload has failed because of a server error. */
  failureCount?: number
  /** A text for the user that says why the server has refused the change. */
  refusalReason?: string | undefined
  /** Later changes to the same fields that are already uploaded. They are restored if this one overwrites them. */
  newerChanges?: Change[]
}

/** A change that the database hasn't numbered yet. */
export type NewChange = Omit<Change, 'number'>

export const isWaiting = ({ state }: Change) => state === 'waiting'
export const isUnverified = ({ state }: Change) => state === 'unverified'
