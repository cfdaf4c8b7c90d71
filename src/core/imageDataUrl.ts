/** The address under which the page shows a picture that a server has sent. */
import { framework } from './framework.ts'

/**
 * Servers send a data address; before framework 2.2 also the bytes, one character for each. Every picture is called a
 * JPEG: browsers look at the content.
 */
export function imageDataUrl(answer: string): string {
  if (answer.startsWith('data:image/') && !framework.atLeast('2.2')) return answer
  const [, base64] = answer.split('base64,')
  return `data:image/jpeg;base64,${base64 ?? btoa(answer.replace(/[^\0-\xff]/g, byteOf))}`
}

/** The upper half of the bytes arrives as characters of a private range. */
const byteOf = (character: string) => String.fromCharCode(character.charCodeAt(0) & 0xff)
