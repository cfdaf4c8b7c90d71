/**
 * Parses the JSON of responses. A list with tens of thousands of records would block the page for seconds. Long lists
 * are therefore parsed in portions, with pauses in which the page can react to the user.
 */

/** Lists are parsed in portions if their text has at least this many characters. */
const longTextLength = 500_000

/** The length of a portion in characters. Even a slow phone parses it in a few milliseconds. */
const portionLength = 100_000

/** After this many milliseconds, parsing pauses, so that the page can react to the user. */
const maxBlockingTime = 20

const isList = (text: string) => /^\s*\[/.test(text)

/** Calls one of the callbacks, synchronously unless the text is a long list. */
export function parseText(text: string, onSuccess: (content: unknown) => void, onFailure: () => void): void {
  if (text.length >= longTextLength && isList(text)) {
    parsePortions(splitText(text)).then(onSuccess, onFailure)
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

/** Parses a file portion by portion, so that its whole text is never in the page's memory. */
export function parseFile(file: Blob): Promise<unknown> {
  return parsePortions(readPortions(file))
}

function* splitText(text: string): Iterable<string> {
  for (let start = 0; start < text.length; start += portionLength) yield text.slice(start, start + portionLength)
}

async function* readPortions(file: Blob): AsyncIterable<string> {
  const decoder = new TextDecoder()
  const reader = file.stream().getReader()
  for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) {
    yield* splitText(decoder.decode(chunk.value, { stream: true }))
  }
}

/** Parses all complete records after each portion, and keeps the rest of the text for the next one. */
async function parsePortions(portions: Iterable<string> | AsyncIterable<string>): Promise<unknown> {
  const records: unknown[] = []
  let unparsedText = ''
  let lastPause = performance.now()
  for await (const portion of portions) {
    unparsedText += portion
    const separator = isList(unparsedText) ? findLastSeparator(unparsedText) : undefined
    if (separator === undefined) continue
    for (const record of JSON.parse(`${unparsedText.slice(0, separator)}]`)) records.push(record)
    unparsedText = `[${unparsedText.slice(separator + 1)}`
    if (performance.now() < lastPause + maxBlockingTime) continue
    await new Promise(resolve => setTimeout(resolve))
    lastPause = performance.now()
  }
  const remainingContent = JSON.parse(unparsedText)
  return records.length > 0 ? records.concat(remainingContent) : remainingContent
}

/** Returns the index of the last comma between two records of a list. */
function findLastSeparator(list: string): number | undefined {
  let lastSeparator: number | undefined
  let depth = 0
  for (let index = 0; index < list.length; index++) {
    const character = list[index]
    if (character === '"') index = findStringEnd(list, index)
    else if (character === '[' || character === '{') depth++
    else if (character === ']' || character === '}') depth--
    else if (character === ',' && depth === 1) lastSeparator = index
  }
  return lastSeparator
}

/**
 * Returns the index of the quotation mark that ends a string. If the string is cut off, returns the end of the text.
 */
function findStringEnd(text: string, start: number): number {
  let index = start + 1
  while (index < text.length && text[index] !== '"') index += text[index] === '\\' ? 2 : 1
  return index
}
