/**
 * Raises the event `appReady` on the document when the page's markup is complete and all its scripts have run. The
 * event is raised only once, so scripts that are loaded later don't get it.
 */
import { raise } from './events.ts'

declare module './events.ts' {
  interface Events {
    appReady: null
  }
}

/** Milliseconds after which the event is raised even if some scripts are still running. */
const maxDelay = 10_000

let isDocumentReady = false
let runningScriptCount = 0
let isRaised = false

function raiseAppReady(): void {
  if (isRaised) return
  isRaised = true
  raise(document, 'appReady')
}

function raiseIfReady(): void {
  if (isDocumentReady && runningScriptCount === 0) raiseAppReady()
}

function onDocumentReady(): void {
  isDocumentReady = true
  raiseIfReady()
  setTimeout(raiseAppReady, maxDelay)
}

// An organisation's own page may import this module after the document has been loaded. No events follow then.
if (document.readyState === 'complete') setTimeout(onDocumentReady)
for (const event of ['DOMContentLoaded', 'load']) window.addEventListener(event, onDocumentReady, { once: true })

/**
 * Delays the event until the returned function is called. Scripts with a top-level `await` need this: the browser
 * doesn't wait for them, nor for the scripts that import them, before it reports that the document is ready.
 */
export function delayAppReady(): () => void {
  runningScriptCount++
  return () => {
    // The scripts that import this one run right after it. The timer lets them finish first.
    setTimeout(() => {
      runningScriptCount--
      raiseIfReady()
    })
  }
}
