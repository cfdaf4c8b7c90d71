/**
 * Parses the JSON of responses. Parsing a list with tens of thousands of records at once would block the page for
 * seconds. Long lists are therefore parsed in chunks, with pauses in which the page can react to the user.
 */

/** Lists are parsed in chunks if their text has at least this many characters. */
const longTextLength = 500_000

/** The length of a chunk in characters. Even a slow phone parses this much in a few milliseconds. */
const chunkLength = 100_000

/** Milliseconds after which parsing pauses, so that the page can react to the user. */
const maxBlockingTime = 20

const isList = (text: string) => /^\s*\[/.test(text)

/** Parses a text and calls one of the callbacks. If the text is a long list, this happens asynchronously. */
export function parseText(text: string, onSuccess: (content: unknown) => void, onFailure: () => void): void {
  if (text.length >= longTextLength && isList(text)) {
    parseChunks(splitText(text)).then(onSuccess, onFailure)
    return
  }
  let content: unknown
  try {
    content = JSON.parse(text)
  } catch {
    onFailure()
    return
  }
  onSuccess(content)
}

/** Parses a file in chunks, so that the whole text is never in the page's memory. */
export function parseFile(file: Blob): Promise<unknown> {
  return parseChunks(readChunks(file))
}

function* splitText(text: string): Iterable<string> {
  for (let start = 0; start < text.length; start += chunkLength) yield text.slice(start, start + chunkLength)
}

async function* readChunks(file: Blob): AsyncIterable<string> {
  const decoder = new TextDecoder()
  const reader = file.stream().getReader()
  for (let bytes = await reader.read(); !bytes.done; bytes = await reader.read()) {
    yield* splitText(decoder.decode(bytes.value, { stream: true }))
  }
}

async function parseChunks(chunks: Iterable<string> | AsyncIterable<string>): Promise<unknown> {
  const records: unknown[] = []
  let unparsedText = ''
  for await (const chunk of withPauses(chunks)) {
    unparsedText += chunk
    const lastSeparator = findLastSeparator(unparsedText)
    if (lastSeparator === undefined) continue
    // The last record may be incomplete, so it is parsed with the next chunk.
    const listOfCompleteRecords = `${unparsedText.slice(0, lastSeparator)}]`
    const listOfRemainingRecords = `[${unparsedText.slice(lastSeparator + 1)}`
    for (const record of JSON.parse(listOfCompleteRecords)) records.push(record)
    unparsedText = listOfRemainingRecords
  }
  const remainingContent = JSON.parse(unparsedText)
  const isWholeContent = records.length === 0
  return isWholeContent ? remainingContent : records.concat(remainingContent)
}

/** Returns the same chunks, with pauses in which the page can react to the user. */
async function* withPauses(chunks: Iterable<string> | AsyncIterable<string>): AsyncIterable<string> {
  let lastPause = performance.now()
  for await (const chunk of chunks) {
    yield chunk
    const isPauseDue = performance.now() >= lastPause + maxBlockingTime
    if (isPauseDue) {
      await new Promise(resolve => setTimeout(resolve))
      lastPause = performance.now()
    }
  }
}

/** Returns the index of the last comma between two records, or undefined if the text isn't a list or has no comma. */
function findLastSeparator(text: string): number | undefined {
  if (!isList(text)) return undefined
  let lastSeparator: number | undefined
  let depth = 0
  for (let index = 0; index < text.length; index++) {
    const character = text[index]
    if (character === '"') index = findStringEnd(text, index)
    else if (character === '[' || character === '{') depth++
    else if (character === ']' || character === '}') depth--
    else if (character === ',' && depth === 1) lastSeparator = index
  }
  return lastSeparator
}

/** Returns the index of the quotation mark that ends a string, or the length of the text if the string has no end. */
function findStringEnd(text: string, start: number): number {
  let end = text.indexOf('"', start + 1)
  while (end !== -1 && isEscaped(text, end)) end = text.indexOf('"', end + 1)
  return end === -1 ? text.length : end
}

function isEscaped(text: string, index: number): boolean {
  let backslashCount = 0
  while (text[index - 1 - backslashCount] === '\\') backslashCount++
  return backslashCount % 2 === 1
}
