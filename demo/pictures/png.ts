/** Creates PNG images from functions that return the colour of each pixel. */

import { deflateSync } from 'node:zlib'
import type { Color } from './colors.ts'

export interface Image {
  width: number
  height: number
  /** Returns the colour of a pixel. x and y begin at the top left. */
  colorAt(x: number, y: number): Color
}

export function createPng({ width, height, colorAt }: Image): Buffer {
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    createChunk('IHDR', createHeader(width, height)),
    createChunk('IDAT', deflateSync(createPixelRows({ width, height, colorAt }))),
    createChunk('IEND', Buffer.alloc(0)),
  ])
}

function createHeader(width: number, height: number): Buffer {
  const bitsPerChannel = 8
  const trueColor = 2
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([bitsPerChannel, trueColor], 8)
  return header
}

/** Returns the pixels row by row. Each row begins with the number of its filter: 0 means that it isn't filtered. */
function createPixelRows({ width, height, colorAt }: Image): Buffer {
  const rowLength = 1 + 3 * width
  const rows = Buffer.alloc(height * rowLength)
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) rows.set(colorAt(x, y), y * rowLength + 1 + 3 * x)
  }
  return rows
}

/** Creates a part of the file: its length, type, content and checksum. */
function createChunk(type: string, data: Buffer): Buffer {
  const length = Buffer.alloc(4)
  length.writeUInt32BE(data.length)
  const typeAndData = Buffer.concat([Buffer.from(type), data])
  const checksum = Buffer.alloc(4)
  checksum.writeUInt32BE(crc32(typeAndData))
  return Buffer.concat([length, typeAndData, checksum])
}

function crc32(data: Buffer): number {
  let remainder = 0xffffffff
  for (const byte of data) {
    remainder ^= byte
    for (let bit = 0; bit < 8; bit++) {
      remainder = remainder & 1 ? (remainder >>> 1) ^ 0xedb88320 : remainder >>> 1
    }
  }
  return ~remainder >>> 0
}
