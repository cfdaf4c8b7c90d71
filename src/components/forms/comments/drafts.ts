/**
 * Comments that are written and not stored yet. Whoever comes back to a record finds theirs in its comment box, and the page
 * is held as long as there is one.
 */
import { holdPage } from '../../../core/unsavedWork.ts'
import type { WrittenComment } from './commentControls.ts'

interface Draft extends WrittenComment {
  /** It belongs to its request, and to no other box. */
  isBeingSent?: boolean
}

/** By what they are on. */
const drafts = new Map<string, Draft>()
holdPage(() => drafts.size > 0)

export function draftOn(record: string): WrittenComment | undefined {
  const draft = drafts.get(record)
  return draft?.isBeingSent ? undefined : draft
}

export function keepDraft(record: string, written: WrittenComment): void {
  if (written.body) drafts.set(record, written)
  else drafts.delete(record)
}

/** The comment is on its way. What comes back tells the end, after which a newer draft stays. */
export function sendDraft(record: string, written: WrittenComment): (isStored: boolean) => void {
  const draft: Draft = { ...written, isBeingSent: true }
  drafts.set(record, draft)
  return isStored => {
    draft.isBeingSent = false
    if (isStored && drafts.get(record) === draft) drafts.delete(record)
  }
}
