/**
 * A web host may tell browsers to read only markup that the page vouches for (`require-trusted-types-for 'script'`). This
 * policy vouches for the build's own drawings, and for what the sanitiser is about to read.
 */
interface TrustedMarkupPolicy {
  createHTML(markup: string): string
  createScriptURL(address: string): string
}

interface TrustedTypes {
  createPolicy(name: string, rules: Partial<TrustedMarkupPolicy>): TrustedMarkupPolicy
}

const rules: TrustedMarkupPolicy = { createHTML: markup => markup, createScriptURL: address => address }

export const trustedTypes = (globalThis as { trustedTypes?: TrustedTypes }).trustedTypes

export const trustedTypesPolicy = trustedTypes?.createPolicy('roomvio', rules) ?? rules
