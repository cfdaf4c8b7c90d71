/**
 * Checks telephone numbers and web addresses. Even for malicious input, the time that this takes grows only linearly
 * with the length of the text.
 */

/**
 * Whether the text contains a telephone number: ten digits in groups of 3, 3 and 4, with the same separator after the
 * first two groups or none at all.
 */
export function validatePhoneNumber(phoneNumber?: string | null): boolean {
  return /\d{3}\)?([ .-]?)\d{3}\1\d{4}/.test(phoneNumber ?? '')
}

const domainLabel = '[a-z\\d](?:[a-z\\d-]*[a-z\\d])?'
const webAddress = new RegExp(
  [
    '^(?:https?://)?',
    `(?:(?:${domainLabel}\\.)+[a-z]{2,}|\\d{1,3}(?:\\.\\d{1,3}){3})`,
    '(?::\\d+)?',
    '(?:/[a-z\\d%_.~+-]*)*',
    '(?:\\?[;&a-z\\d%_.~+=-]*)?',
    '(?:#[a-z\\d_-]*)?$',
  ].join(''),
  'i',
)

/**
 * Whether the whole text is a web address: a domain or an IP address. The scheme, port, path and the rest are optional.
 */
export function validateUrl(urlString?: string | null): boolean {
  return webAddress.test(urlString ?? '')
}
