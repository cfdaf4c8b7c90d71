/**
 * Defines the user's changes: their states, the response that a caller gets at once, and what a failed request means.
 */
import type { Id } from '../../core/ids.ts'
import { cbids } from '../../offline/operations/cbids.ts'

/**
 * A change of the user's, as it is stored in the database until the server has it. It is in one of three states:
 *
 * - Waiting: the state of a new change. It is sent, again and again if necessary, until the server responds.
 * - Refused (`refusal` is set): it is only sent again if the user asks for it. The user can also discard it.
 * - Unsettled (`isUnsettled` is set): the server has the change, but it was sent more than once. An earlier request may
 *   still take effect and overwrite newer values. `repairAfterLateRequests` checks that later and deletes the change.
 */
export interface Change {
  /** Changes are sent in the order of their numbers. */
  number: number
  /** The number of the operation, one of `cbids`. */
  CBID: number
  args: Record<string, unknown>
  /** The temporary id of a new picture, used until the server has assigned one. Other changes don't have it. */
  pictureId?: string
  /** Set before the first request. From then on the server may have the change, even if no response has arrived. */
  isSent?: boolean
  /** For new pictures: the ids of the owner's pictures that had the same name before the first request. */
  namesakes?: Id[]
  /** How often the request has failed, without being refused, although the server responded to a ping. */
  failures?: number
  /** The reason for the refusal, as shown to the user. */
  refusal?: string
  isUnsettled?: boolean
  /** Newer changes to the same fields, already uploaded. Each replaces those before it with which it shares a field. */
  newer?: Change[]
}

/** A change that the store hasn't numbered yet. */
export type NewChange = Omit<Change, 'number'>

export const isWaiting = ({ refusal }: Change) => refusal === undefined

/** The content of a `FormData`, which can't be stored in a database itself. */
export type FormEntries = [name: string, value: string | Blob][]

/** Creates a change with a copy of the arguments, because the caller may modify the originals afterwards. */
export function createChange(CBID: number, originalArgs: unknown): NewChange {
  const { formData, ...otherArgs } = originalArgs as Record<string, unknown>
  const args = structuredClone(otherArgs)
  return formData instanceof FormData ? createPictureUpload(CBID, args, formData) : { CBID, args }
}

function createPictureUpload(CBID: number, args: Record<string, unknown>, formData: FormData): NewChange {
  const pictureId = `${Date.now()}_${Math.floor(Math.random() * 1e9)}`
  const entries: FormEntries = [...formData].filter(([name, value]) => name !== 'fileName' || value !== '')
  // Every picture needs a name of its own, by which `findStoredCopies` finds it on the server.
  if (!formData.get('fileName')) entries.push(['fileName', `${pictureId}.jpeg`])
  return { CBID, args: { ...args, formData: entries }, pictureId }
}

/** Whether an id was created on this device: only temporary ids contain a "_". */
export const isTemporaryPictureId = (id: Id | undefined) => String(id).includes('_')

/** Creates the form of a new picture from its stored entries. */
export function createFormData({ args }: NewChange): FormData {
  const form = new FormData()
  for (const [name, value] of args['formData'] as FormEntries) form.append(name, value)
  return form
}

export const fileNameOf = (change: NewChange) => String(createFormData(change).get('fileName'))

/** Creates the record that represents a new picture in the list of its owner's pictures. */
export const createPictureRecord = (change: NewChange) => ({ id: change.pictureId!, name: fileNameOf(change) })

/**
 * Returns the response that the caller gets as soon as the change is stored on the device, in place of the server's.
 */
export function localResponseTo(change: NewChange): unknown {
  const { CBID, args } = change
  if (change.pictureId) return createPictureRecord(change)
  const updatedRecordNames: Record<number, string> = {
    [cbids.updateActivity]: 'cleaningActivity',
    [cbids.updateQualityControl]: 'qualityControl',
    [cbids.updatePicture]: 'galleryImageFile',
  }
  const recordName = updatedRecordNames[CBID]
  return recordName ? args[recordName] : true
}

/**
 * Returns the id of the gallery picture that an operation reads, updates or deletes. Uploads of new pictures have none.
 */
export function pictureIdIn({ galleryImageFileId, galleryImageFile }: Record<string, unknown>): Id | undefined {
  return (galleryImageFileId ?? (galleryImageFile as { id?: Id } | undefined)?.id) as Id | undefined
}

/** Replaces a temporary picture id in the arguments with the server's id, if the server has assigned one. */
export function withServerPictureId<Args extends Record<string, unknown>>(
  args: Args,
  serverPictureIds: ReadonlyMap<string, Id>,
): Args {
  const id = serverPictureIds.get(String(pictureIdIn(args)))
  if (id === undefined) return args
  const { galleryImageFile } = args
  return galleryImageFile
    ? { ...args, galleryImageFile: { ...galleryImageFile, id } }
    : { ...args, galleryImageFileId: id }
}

/**
 * For deletions, "not found" counts as success. Browsers sometimes repeat a request by themselves, and the repeated one
 * gets this response if the first one has arrived.
 */
const deletions = [cbids.removePicture, cbids.resetValues]

/**
 * If the server refuses one of these after an earlier request got no response, that request may have succeeded. The
 * state of the object doesn't show it: another person may have changed it in the same way.
 */
const stateTransitions = [cbids.changeAlternativeObject, cbids.controlSurveyObject, cbids.reopenSurveyObject]

/** After this many `failures`, a change counts as refused, so that it doesn't block the others any longer. */
const maxFailures = 10

/** What a failed request means for its change. */
export type FailureResult =
  /** The change has taken effect all the same. */
  | 'done'
  /** The change must be sent again later, before all others. */
  | 'retryLater'
  | 'signInRequired'
  | { refusal: string }

/**
 * Returns what a failed request means for its change. `wasSentBefore` tells whether there was an earlier request, which
 * the server may have received.
 */
export function interpretFailure(
  { CBID, failures = 0 }: Change,
  { status, message }: { status: number; message: string },
  wasSentBefore: boolean,
): FailureResult {
  if (status === 0) return 'retryLater'
  if (status === 401) return 'signInRequired'
  if (status === 404 && deletions.includes(CBID)) return 'done'
  // 408 is a timeout and 429 means "too many requests": both can succeed later.
  const isRefusal = status >= 400 && status < 500 && status !== 408 && status !== 429
  if (!isRefusal && failures < maxFailures) return 'retryLater'
  const mayBeDone = wasSentBefore && stateTransitions.includes(CBID)
  return { refusal: mayBeDone ? `${message} (it may have been done already)` : message }
}
