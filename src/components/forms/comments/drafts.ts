/**
 * Comments that are written and not stored yet. Whoever comes back to a record finds theirs in its comment box, and the page
 * is held as long as there is one.
 */
import type { Id } from '../../../core/ids.ts'
import { trackUnsavedWork } from '../../../core/unsavedWork.ts'
import type { Options } from '../../elements.ts'
import type { WrittenComment } from './commentControls.ts'

/** By what they are on. */
const drafts = new Map<string, WrittenComment>()
/** On their way to the server. */
const sent = new Set<WrittenComment>()
const gone = new Set<string>()
trackUnsavedWork(() => drafts.size + sent.size > 0)

/** What a comment is on: a kind among `refTypes`, and an id. */
export const recordKey = ({ entityType, entityId }: Options<{ entityType: number; entityId: Id }>) =>
  `${entityType} ${entityId}`

export const getDraft = (record: string) => drafts.get(record)

export function setDraft(record: string, written: WrittenComment): void {
  if (written.body && !gone.has(record)) drafts.set(record, written)
  else drafts.delete(record)
}

/** For a record that is deleted: nobody could find its draft any more, also one that comes back later. */
export function discardDraft(record: string): void {
  gone.add(record)
  drafts.delete(record)
}

/** What comes back tells the end. A comment that could not be stored is a draft again, unless there is a newer one. */
export function startSendingDraft(record: string, written: WrittenComment): (isStored: boolean) => void {
  drafts.delete(record)
  sent.add(written)
  return isStored => {
    sent.delete(written)
    if (!isStored && !drafts.has(record)) setDraft(record, written)
  }
}
