/**
 * The app's policy for trusted types. With the content security policy `require-trusted-types-for 'script'`, browsers
 * only accept markup and script addresses that such a policy has returned. This policy returns them unchanged, so use
 * it only for the app's own drawings and for markup that is about to be sanitised.
 */

interface TrustedTypesPolicy {
  createHTML(markup: string): string
  createScriptURL(address: string): string
}

interface TrustedTypes {
  createPolicy(name: string, rules: Partial<TrustedTypesPolicy>): TrustedTypesPolicy
}

const rules: TrustedTypesPolicy = { createHTML: markup => markup, createScriptURL: address => address }

/** Undefined in browsers without trusted types. */
export const trustedTypes = (globalThis as { trustedTypes?: TrustedTypes }).trustedTypes

export const trustedTypesPolicy = trustedTypes?.createPolicy('roomvio', rules) ?? rules
