/**
 * Checks telephone numbers and URLs. The regular expressions take linear time, even for text that was made to slow them
 * down.
 */

/**
 * Whether the text contains a telephone number: ten digits in groups of 3, 3 and 4, with the same separator, if any,
 * after the first and the second group.
 */
export function validatePhoneNumber(phoneNumber?: string | null): boolean {
  return /\d{3}\)?([ .-]?)\d{3}\1\d{4}/.test(phoneNumber ?? '')
}

const domainLabel = '[a-z\\d](?:[a-z\\d-]*[a-z\\d])?'
const urlPattern = new RegExp(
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

/** Whether the whole text is a URL. Everything but the domain or IP address is optional, even "https://". */
export function validateUrl(urlString?: string | null): boolean {
  return urlPattern.test(urlString ?? '')
}
