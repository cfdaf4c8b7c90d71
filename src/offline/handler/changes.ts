/** What a change is while it waits for the server, what its caller is told meanwhile, and when it is done or refused. */
import type { Id } from '../../core/ids.ts'
import { cbids } from '../operations/cbids.ts'

/**
 * A change is in one of three states, and gone when the server has it for good:
 *
 * - waiting, from the start. It is sent again until the server answers.
 * - refused, with a `refusal`: set aside until the user sends it again, and it waits once more, or discards it.
 * - unsettled, with `isUnsettled`: the server has it, but it went out more than once, and an earlier try may still take
 *   effect, over what has come since. After the longest wait for an answer this is looked at and mended.
 */
export interface Change {
  /** Changes are sent in the order of their numbers. */
  number: number
  CBID: number
  args: Record<string, unknown>
  /** The id of a new picture until the server gives it one. */
  pictureId?: string
  /** It went out at least once, and may have arrived although no answer came. */
  isSent?: boolean
  /** The pictures of its name that its owner had before its first try. */
  namesakes?: Id[]
  /** How often the server has failed over it while it could be reached. */
  failures?: number
  refusal?: string
  isUnsettled?: boolean
  /** Those that have set the same since and are on the server: the last one for each value. */
  newer?: Change[]
}

export type NewChange = Omit<Change, 'number'>

export const isWaiting = ({ refusal }: Change) => refusal === undefined

/** A form can't be stored, but what it holds can. */
export type FormEntries = [name: string, value: string | Blob][]

/** Copied at once: the caller may go on working with the very records. */
export function newChange(CBID: number, given: unknown): NewChange {
  const { formData, ...args } = given as Record<string, unknown>
  if (!(formData instanceof FormData)) return { CBID, args: structuredClone(args) }
  // The part before the "_" tells nothing, the sign itself does.
  const pictureId = `${Date.now()}_${Math.floor(Math.random() * 1e9)}`
  const entries: FormEntries = [...formData].filter(([name, value]) => name !== 'fileName' || value !== '')
  // By its name a picture is found again on the server.
  if (!formData.get('fileName')) entries.push(['fileName', `${pictureId}.jpeg`])
  return { CBID, args: { ...structuredClone(args), formData: entries }, pictureId }
}

export function formOf({ args }: NewChange): FormData {
  const form = new FormData()
  for (const [name, value] of args['formData'] as FormEntries) form.append(name, value)
  return form
}

export const fileNameOf = (change: NewChange) => String(formOf(change).get('fileName'))

/** A new picture as its owner's list shows it. */
export const pictureRecordOf = (change: NewChange) => ({ id: change.pictureId!, name: fileNameOf(change) })

/** What stands in for the server's answer. */
export function replyTo(change: NewChange): unknown {
  const { CBID, args } = change
  if (change.pictureId) return pictureRecordOf(change)
  const stored: Record<number, string> = {
    [cbids.updateActivity]: 'cleaningActivity',
    [cbids.updateQualityControl]: 'qualityControl',
    [cbids.updatePicture]: 'galleryImageFile',
  }
  return stored[CBID] ? args[stored[CBID]] : true
}

/** The gallery's picture that a change is about; none for a new one. */
export function pictureIn({ galleryImageFileId, galleryImageFile }: Record<string, unknown>): Id | undefined {
  return (galleryImageFileId ?? (galleryImageFile as { id?: Id } | undefined)?.id) as Id | undefined
}

/** The same with the server's id in the place of the picture's first one, where the server has given one. */
export function withServerIds<Args extends Record<string, unknown>>(args: Args, ids: ReadonlyMap<string, Id>): Args {
  const id = ids.get(String(pictureIn(args)))
  if (id === undefined) return args
  const { galleryImageFile } = args
  return galleryImageFile
    ? { ...args, galleryImageFile: { ...galleryImageFile, id } }
    : { ...args, galleryImageFileId: id }
}

/** Gone is what these want. Browsers make a second try by themselves too, which finds that the first one arrived. */
const removals = [cbids.removePicture, cbids.resetValues]
/** Nobody can tell whether the first try or another person brought the object to where it is. */
const steps = [cbids.changeAlternativeObject, cbids.controlSurveyObject, cbids.reopenSurveyObject]
/** After so many failures a change lets the others pass. */
const mostFailures = 10

export type Verdict =
  | 'done'
  /** The same change is tried again later, and the others wait for it. */
  | 'later'
  | 'signIn'
  | { refusal: string }

/** What a failed try means for a change. `wasSent` tells that an earlier one may have arrived. */
export function verdictOn(
  { CBID, failures = 0 }: Change,
  { status, message }: { status: number; message: string },
  wasSent: boolean,
): Verdict {
  if (status === 0) return 'later'
  if (status === 401) return 'signIn'
  if (status === 404 && removals.includes(CBID)) return 'done'
  const isRefusal = status >= 400 && status < 500 && status !== 408 && status !== 429
  if (!isRefusal && failures < mostFailures) return 'later'
  return { refusal: wasSent && steps.includes(CBID) ? `${message} (it may have been done already)` : message }
}
