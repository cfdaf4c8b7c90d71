/** The types of the user's changes, which are stored on the device until the server has them. */
import type { Id } from '../../core/ids.ts'

/** A call of an operation that changes data. */
export interface WriteCall {
  /** One of `operationIds`. Scripts call such an id a CBID. */
  CBID: number
  args: WriteArguments
}

/** A record on the server, or only some of its fields. */
export interface ServerRecord {
  id?: Id
  [fieldName: string]: unknown
}

/** The content of a `FormData`. Databases can store it only in this form. */
export type FormEntries = [name: string, value: string | Blob][]

/** The arguments of all operations that change data. Each operation only has some of these arguments. */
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
  /**
   * - `waiting`: the change has to be uploaded.
   * - `refused`: the server has refused the change.
   * - `unverified`: the change is uploaded, but an earlier request for it may still reach the server.
   */
  state: 'waiting' | 'refused' | 'unverified'
  /** The temporary id of a new picture. Other changes don't have it. */
  newPictureId?: string
  /** Set before the first request. The server may have the change from then on, even without a response. */
  wasSent?: boolean
  /** Only for new pictures: the ids of pictures with the same name that the server had before the first request. */
  sameNamePictureIds?: Id[]
  /** How often the upload has failed because of a server error. */
  failureCount?: number
  /** The message that explains to the user why the server has refused the change. */
  refusalReason?: string | undefined
  /**
   * Newer changes of the same fields, which are already uploaded. If a late request for this change overwrites their
   * values on the server, they are uploaded again.
   */
  newerChanges?: Change[]
}

/** A change that the database hasn't numbered yet. */
export type NewChange = Omit<Change, 'number'>

export const isWaiting = ({ state }: Change) => state === 'waiting'
export const isUnverified = ({ state }: Change) => state === 'unverified'
