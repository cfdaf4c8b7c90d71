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

document.addEventListener('DOMContentLoaded', () => raise(document, 'appReady'), { once: true })
