/**
 * The app's policy for trusted types. With the content security policy `require-trusted-types-for 'script'`, browsers
 * only accept markup and script URLs that such a policy has returned. This policy returns them unchanged, so use it
 * only for the app's own drawings and for markup that will be sanitised.
 */

interface TrustedTypesPolicy {
  createHTML(markup: string): string
  createScriptURL(url: string): string
}

interface TrustedTypes {
  createPolicy(name: string, rules: Partial<TrustedTypesPolicy>): TrustedTypesPolicy
}

const rules: TrustedTypesPolicy = { createHTML: markup => markup, createScriptURL: url => url }

/** Undefined in browsers without trusted types. */
export const trustedTypes = (globalThis as { trustedTypes?: TrustedTypes }).trustedTypes

export const trustedTypesPolicy = trustedTypes?.createPolicy('roomvio', rules) ?? rules
