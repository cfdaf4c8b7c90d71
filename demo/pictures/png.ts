/** Writes a picture as PNG. */
import { deflateSync } from 'node:zlib'

export type Color = readonly [red: number, green: number, blue: number]

export interface Picture {
  width: number
  height: number
  /** The colour of each pixel, counted from the top left. */
  colorAt(x: number, y: number): Color
}

export function png({ width, height, colorAt }: Picture): Buffer {
  const lines = Buffer.alloc(height * (1 + 3 * width))
  for (let y = 0, at = 0; y < height; y++) {
    at++ // each line begins with its filter: 0, none
    for (let x = 0; x < width; x++) {
      for (const part of colorAt(x, y)) lines[at++] = part
    }
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([8, 2, 0, 0, 0], 8) // eight bits for each of red, green and blue
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(lines)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

function chunk(type: string, data: Buffer): Buffer {
  const length = Buffer.alloc(4)
  length.writeUInt32BE(data.length)
  const content = Buffer.concat([Buffer.from(type), data])
  const check = Buffer.alloc(4)
  check.writeUInt32BE(checksum(content))
  return Buffer.concat([length, content, check])
}

function checksum(data: Buffer) {
  let sum = 0xffffffff
  for (const byte of data) {
    sum ^= byte
    for (let bit = 0; bit < 8; bit++) sum = sum & 1 ? (sum >>> 1) ^ 0xedb88320 : sum >>> 1
  }
  return ~sum >>> 0
}
