/**
 * Reads a server's JSON. Tens of thousands of records would hold the page for seconds, so a long list is read bit by bit,
 * and the page answers in between.
 */

/** From this length on, in characters, a list is read in bits. */
const longFrom = 500_000
/** How long a bit is: it takes some milliseconds on a slow phone. */
const bitLength = 100_000
/** After how many milliseconds the page may do something else. */
const patience = 20

const isList = (text: string) => /^\s*\[/.test(text)

/** Calls back once, before it returns where the text isn't long. Text that is no JSON fails. */
export function parseAnswer(text: string, onAnswer: (answer: unknown) => void, onFailure: () => void): void {
  if (text.length >= longFrom && isList(text)) {
    parseBits(bitsOf(text)).then(onAnswer, onFailure)
    return
  }
  let answer: unknown
  try {
    answer = JSON.parse(text)
  } catch {
    onFailure()
    return
  }
  onAnswer(answer)
}

/** Reads an answer that is kept outside the page, which never holds all of its text. */
export const parseFile = (file: Blob): Promise<unknown> => parseBits(bitsOfFile(file))

function* bitsOf(text: string): Iterable<string> {
  for (let at = 0; at < text.length; at += bitLength) yield text.slice(at, at + bitLength)
}

async function* bitsOfFile(file: Blob): AsyncIterable<string> {
  const decoder = new TextDecoder()
  const reader = file.stream().getReader()
  for (let read = await reader.read(); !read.done; read = await reader.read()) {
    yield* bitsOf(decoder.decode(read.value, { stream: true }))
  }
}

async function parseBits(bits: Iterable<string> | AsyncIterable<string>): Promise<unknown> {
  const list: unknown[] = []
  /** The list without the records that have been read. */
  let text = ''
  let rested = performance.now()
  for await (const bit of bits) {
    text += bit
    const end = isList(text) ? lastComma(text) : undefined
    if (end === undefined) continue
    for (const record of JSON.parse(`${text.slice(0, end)}]`)) list.push(record)
    text = `[${text.slice(end + 1)}`
    if (performance.now() < rested + patience) continue
    await new Promise(resolve => setTimeout(resolve))
    rested = performance.now()
  }
  const rest = JSON.parse(text)
  return list.length > 0 ? list.concat(rest) : rest
}

/** The last comma between two records of a list. */
function lastComma(list: string): number | undefined {
  let last: number | undefined
  let depth = 0
  let isInString = false
  for (let at = 0; at < list.length; at++) {
    const sign = list[at]
    if (isInString) {
      if (sign === '\\') at++
      else if (sign === '"') isInString = false
    } else if (sign === '"') isInString = true
    else if (sign === '[' || sign === '{') depth++
    else if (sign === ']' || sign === '}') depth--
    else if (sign === ',' && depth === 1) last = at
  }
  return last
}
