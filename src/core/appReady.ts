/**
 * Raises `appReady` on the document once, when the markup stands and every script of the page has run. It is never
 * replayed: code that is loaded later misses it.
 */
import { raise } from './events.ts'

declare module './events.ts' {
  interface Events {
    appReady: null
  }
}

/** How long scripts can hold the event back once the document is ready. */
const longestWait = 10_000

let isDocumentReady = false
let scriptsAtWork = 0
let isRaised = false

function raiseOnce(): void {
  if (isRaised) return
  isRaised = true
  raise(document, 'appReady')
}

function raiseWhenAllHaveRun(): void {
  if (isDocumentReady && scriptsAtWork === 0) raiseOnce()
}

function onDocumentReady(): void {
  isDocumentReady = true
  raiseWhenAllHaveRun()
  setTimeout(raiseOnce, longestWait)
}

// An organisation's own page may fetch its first script of ours when the document has long been ready.
if (document.readyState === 'complete') setTimeout(onDocumentReady)
for (const event of ['DOMContentLoaded', 'load']) window.addEventListener(event, onDocumentReady, { once: true })

/**
 * The document doesn't wait for a script that awaits something while it is loaded, nor for those that import it. This
 * event does: the script calls this first, and as its last act the function that it gets. Its importers run right after.
 */
export function delayAppReady(): () => void {
  scriptsAtWork++
  return () =>
    setTimeout(() => {
      scriptsAtWork--
      raiseWhenAllHaveRun()
    })
}
