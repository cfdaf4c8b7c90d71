/** Turns a picture from the server into a data URL. */
import { framework } from './framework.ts'

/**
 * Returns a data URL for a picture in a response: the server's own data URL or, before framework 2.2, possibly the
 * picture's bytes as text. The type is always JPEG, since browsers recognise the real one by the content.
 */
export function imageDataUrl(response: string): string {
  if (response.startsWith('data:image/') && !framework.atLeast('2.2')) return response
  const [, base64] = response.split('base64,')
  return `data:image/jpeg;base64,${base64 ?? encodeByteText(response)}`
}

/**
 * Encodes text that has one character for each byte. The bytes from 128 on are characters from U+F780 on, of which only
 * the lower 8 bits are the byte.
 */
function encodeByteText(byteText: string): string {
  return btoa(byteText.replace(/[^\0-\xff]/g, character => String.fromCharCode(character.charCodeAt(0) & 0xff)))
}
