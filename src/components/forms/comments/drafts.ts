/**
 * Comments that the user has typed, but that aren't stored yet. When the user comes back to a record, the comment box
 * shows its draft again. Drafts count as unsaved work.
 */
import type { Id } from '../../../core/ids.ts'
import { trackUnsavedWork } from '../../../core/unsavedWork.ts'
import type { Options } from '../../elements.ts'
import type { CommentContent } from './commentControls.ts'

/** The drafts by the keys of their records (see `recordKeyOf`). */
const drafts = new Map<string, CommentContent>()
const commentsBeingSent = new Set<CommentContent>()
const deletedRecords = new Set<string>()
trackUnsavedWork(() => drafts.size + commentsBeingSent.size > 0)

/** Returns a key for a record that can have comments, from its type (one of `refTypes`) and its id. */
export const recordKeyOf = ({ entityType, entityId }: Options<{ entityType: number; entityId: Id }>) =>
  `${entityType} ${entityId}`

export const getDraft = (recordKey: string) => drafts.get(recordKey)

export function setDraft(recordKey: string, comment: CommentContent): void {
  if (comment.body && !deletedRecords.has(recordKey)) drafts.set(recordKey, comment)
  else drafts.delete(recordKey)
}

/**
 * Removes the draft of a deleted record. The record gets no new draft, not even if sending a comment on it fails later.
 */
export function discardDraft(recordKey: string): void {
  deletedRecords.add(recordKey)
  drafts.delete(recordKey)
}

/**
 * Marks a draft as being sent. Call the returned function when the request has ended. If the comment wasn't stored, it
 * becomes the draft again, unless the user has started a new one.
 */
export function startSendingDraft(recordKey: string, comment: CommentContent): (isStored: boolean) => void {
  drafts.delete(recordKey)
  commentsBeingSent.add(comment)
  return isStored => {
    commentsBeingSent.delete(comment)
    if (!isStored && !drafts.has(recordKey)) setDraft(recordKey, comment)
  }
}
