/**
 * Covers the page while values are being saved, once nobody is at work on it: the tap that ends an edit may be on a button,
 * which it has to reach, and a text is also saved when the pointer leaves it, just before the tap on the next field.
 */
import { isAtWorkOn } from '../components/atWork.ts'
import { pageSignalLoading } from '../components/frame/activatePage.ts'
import { listen } from '../core/events.ts'

let saves = 0
let isCovered = false

function cover(): void {
  const isNeeded = saves > 0 && (isCovered || !isAtWorkOn(document.body))
  if (isNeeded !== isCovered) pageSignalLoading(isNeeded)
  isCovered = isNeeded
}

listen(document, 'workEnded', cover)

/** Answers what ends it. The cover stays as long as any save needs it. */
export function coverPage(): () => void {
  saves++
  // A key that leads to the next field moves the focus just after the edit has ended.
  setTimeout(cover)
  return () => {
    saves--
    cover()
  }
}
