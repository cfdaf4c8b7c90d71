/**
 * Drafts of comments: texts that the user has typed, but not sent. When the user comes back to a record, the comment
 * box shows its draft again. Drafts count as unsaved work.
 */
import type { Id } from '../../../core/ids.ts'
import { trackUnsavedWork } from '../../../core/unsavedWork.ts'
import type { Options } from '../../elements.ts'
import type { CommentContent } from './commentControls.ts'

/** The draft for each record. The keys come from `recordKeyOf`. */
const drafts = new Map<string, CommentContent>()
const commentsBeingSent = new Set<CommentContent>()
const deletedRecords = new Set<string>()
trackUnsavedWork(() => drafts.size + commentsBeingSent.size > 0)

/** Returns the key under which the draft for a record is kept. */
export const recordKeyOf = ({ entityType, entityId }: Options<{ entityType: number; entityId: Id }>) =>
  `${entityType} ${entityId}`

export const getDraft = (recordKey: string) => drafts.get(recordKey)

export function setDraft(recordKey: string, comment: CommentContent): void {
  if (comment.body && !deletedRecords.has(recordKey)) drafts.set(recordKey, comment)
  else drafts.delete(recordKey)
}

/**
 * Removes the draft for a deleted record. From then on, no draft is kept for it, not even if sending a comment fails.
 */
export function discardDraft(recordKey: string): void {
  deletedRecords.add(recordKey)
  drafts.delete(recordKey)
}

/**
 * Removes the draft while its comment is being sent. The comment still counts as unsaved work, until
 * `discardSentComment` or `restoreDraft` is called with it.
 */
export function startSendingDraft(recordKey: string, comment: CommentContent): void {
  drafts.delete(recordKey)
  commentsBeingSent.add(comment)
}

export function discardSentComment(comment: CommentContent): void {
  commentsBeingSent.delete(comment)
}

/** Makes a comment the draft again because sending it has failed, unless the user has started a new draft. */
export function restoreDraft(recordKey: string, comment: CommentContent): void {
  commentsBeingSent.delete(comment)
  if (!drafts.has(recordKey)) setDraft(recordKey, comment)
}
