/**
 * Raises the event `appReady` on the document when the page's markup is complete and all its scripts have run. The
 * event is raised only once, so scripts that are loaded later don't receive it.
 */
import { raise } from './events.ts'

declare module './events.ts' {
  interface Events {
    appReady: null
  }
}

/** Milliseconds after which `appReady` is raised even if some scripts are still running. */
const maxDelay = 10_000

let isDocumentReady = false
let runningScriptCount = 0
let isRaised = false

function raiseAppReady(): void {
  if (isRaised) return
  isRaised = true
  raise(document, 'appReady')
}

function raiseAppReadyIfComplete(): void {
  if (isDocumentReady && runningScriptCount === 0) raiseAppReady()
}

function onDocumentReady(): void {
  isDocumentReady = true
  raiseAppReadyIfComplete()
  setTimeout(raiseAppReady, maxDelay)
}

// An organisation's own page may import this module after the document has been loaded. The browser raises neither
// `DOMContentLoaded` nor `load` then.
if (document.readyState === 'complete') setTimeout(onDocumentReady)
for (const event of ['DOMContentLoaded', 'load']) window.addEventListener(event, onDocumentReady, { once: true })

/**
 * Delays the event `appReady` until the returned function is called. Scripts with a top-level `await` must call this:
 * the browser reports that the document is ready before they have finished.
 */
export function delayAppReady(): () => void {
  runningScriptCount++
  const endDelay = () => {
    runningScriptCount--
    raiseAppReadyIfComplete()
  }
  // The script that calls `delayAppReady` may be imported by others, which run right after it. The timer lets them
  // finish before `appReady` is raised.
  return () => void setTimeout(endDelay)
}
