/**
 * Covers the page while values are being saved. The tap that ends an edit may be on a button: the cover waits until that
 * tap has reached it.
 */
import { pageSignalLoading } from '../components/frame/activatePage.ts'

let saves = 0
let isCovered = false
let isPressed = false
let afterRelease: (() => void)[] = []

// On a touch screen, too, these are what moves the focus and comes before the click.
document.addEventListener('mousedown', () => (isPressed = true), true)
for (const end of ['mouseup', 'dragend']) document.addEventListener(end, () => setTimeout(release), true)

function release(): void {
  isPressed = false
  const actions = afterRelease
  afterRelease = []
  for (const action of actions) action()
}

function cover(): void {
  const isNeeded = saves > 0
  if (isNeeded !== isCovered) pageSignalLoading(isNeeded)
  isCovered = isNeeded
}

/** Answers what ends it. The cover stays as long as any save needs it. */
export function coverPage(): () => void {
  saves++
  if (isPressed) afterRelease.push(cover)
  else cover()
  return () => {
    saves--
    cover()
  }
}
