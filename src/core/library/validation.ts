/** Whether a text holds a telephone number, or is a web address. Both take a time in proportion to its length. */

/** Ten digits anywhere in the text, in groups of 3, 3 and 4 with the same separator between them, or none. */
export function validatePhoneNumber(phoneNumber?: string | null): boolean {
  return /\d{3}\)?([ .-]?)\d{3}\1\d{4}/.test(phoneNumber ?? '')
}

const label = '[a-z\\d](?:[a-z\\d-]*[a-z\\d])?'
const webAddress = new RegExp(
  [
    '^(?:https?://)?',
    `(?:(?:${label}\\.)+[a-z]{2,}|\\d{1,3}(?:\\.\\d{1,3}){3})`,
    '(?::\\d+)?',
    '(?:/[a-z\\d%_.~+-]*)*',
    '(?:\\?[;&a-z\\d%_.~+=-]*)?',
    '(?:#[a-z\\d_-]*)?$',
  ].join(''),
  'i',
)

/** The whole text: a domain or four numbers, with or without scheme, port, path, query and fragment. */
export function validateUrl(urlString?: string | null): boolean {
  return webAddress.test(urlString ?? '')
}
