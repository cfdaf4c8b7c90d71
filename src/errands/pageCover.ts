/**
 * Covers the page while values are being saved, once nobody is at work on it: the tap that ends an edit may be on a button,
 * which it has to reach, and a text is also saved when the pointer leaves it, just before the tap on the next field. Where a
 * window has opened over the fields, such as the options of a select, people are at work in that.
 */

import { pageSignalLoading } from '../components/frame/activatePage.ts'
import { isCovered, isInUse } from '../components/userActivity.ts'
import { listen } from '../core/events.ts'

/** For each save, what holds the field: an errand that rests is inert itself, and covered by nothing. */
const saves = new Set<{ holder: Element }>()
let isShown = false

function cover(): void {
  const isOpen = [...saves].some(({ holder }) => !isCovered(holder))
  const isNeeded = isOpen && (isShown || !isInUse(document.body))
  if (isNeeded !== isShown) pageSignalLoading(isNeeded)
  isShown = isNeeded
}

listen(document, 'workEnded', cover)

/** Answers what ends it. The cover stays as long as any save needs it. */
export function coverPage(holder: Element): () => void {
  const save = { holder }
  saves.add(save)
  // A key that leads to the next field moves the focus just after the edit has ended.
  setTimeout(cover)
  return () => {
    saves.delete(save)
    cover()
  }
}
