/** Converts pictures from the server, whose format depends on the framework version. */
import { framework } from './framework.ts'

/**
 * Converts a picture from a response to a data URL. Since framework 2.2, the response is always a data URL. Before, it
 * is either a data URL, which is returned unchanged, or a binary string (text with one character for each byte).
 *
 * The result may have the type JPEG for a picture of another type, because browsers recognise the real type by the
 * content.
 */
export function imageDataUrl(response: string): string {
  if (response.startsWith('data:image/') && !framework.atLeast('2.2')) return response
  const [, base64] = response.split('base64,')
  return `data:image/jpeg;base64,${base64 ?? encodeBinaryString(response)}`
}

/**
 * Encodes a binary string as base64. Only the lower 8 bits of a character's code are the byte: for bytes from 128 on,
 * the codes begin at U+F780.
 */
function encodeBinaryString(binaryString: string): string {
  return btoa(binaryString.replace(/[^\0-\xff]/g, character => String.fromCharCode(character.charCodeAt(0) & 0xff)))
}
