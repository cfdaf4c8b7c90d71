/** Gives the page tests the values that a build would have put in. */
import settings from '../demo/settings.json' with { type: 'json' }

Object.assign(globalThis, { BUILT_SETTINGS: settings })
