/**
 * Reads a server's JSON. A list of tens of thousands would hold the page for seconds, so a long one is read bit by bit,
 * and the page answers in between.
 */

/** From this length on, in characters, a list is read in portions. */
const longFrom = 500_000
/** How much of it is read in one go: some milliseconds on a slow phone. */
const portion = 100_000
const patience = 20

/** Calls back once, before it returns where the text isn't long. Text that is no JSON fails. */
export function parseAnswer(text: string, onAnswer: (answer: unknown) => void, onFailure: () => void): void {
  const content = text.trim()
  if (content.length >= longFrom && content.startsWith('[') && content.endsWith(']')) {
    parseLongList(content, onAnswer, onFailure)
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

function parseLongList(text: string, onList: (list: unknown[]) => void, onFailure: () => void): void {
  const list: unknown[] = []
  const end = text.length - 1
  let from = 1
  const goOn = () => {
    const until = performance.now() + patience
    try {
      while (from < end && performance.now() < until) {
        const comma = commaAfter(text, from, portion) ?? end
        for (const record of JSON.parse(`[${text.slice(from, comma)}]`)) list.push(record)
        from = comma + 1
      }
    } catch {
      onFailure()
      return
    }
    if (from < end) setTimeout(goOn)
    else onList(list)
  }
  goOn()
}

/** The first comma between two of the list's own records that lies at least so far behind a record's beginning. */
function commaAfter(text: string, start: number, distance: number): number | undefined {
  const signs = /["[\]{},]/g
  signs.lastIndex = start
  let depth = 0
  for (let found = signs.exec(text); found; found = signs.exec(text)) {
    const [sign] = found
    if (sign === '"') signs.lastIndex = endOfString(text, found.index)
    else if (sign === '[' || sign === '{') depth++
    else if (sign === ']' || sign === '}') depth--
    else if (depth === 0 && found.index - start >= distance) return found.index
    if (depth < 0) return undefined
  }
  return undefined
}

function endOfString(text: string, start: number): number {
  let end = text.indexOf('"', start + 1)
  // A quotation mark behind an odd number of backslashes belongs to the string.
  while (end >= 0 && isEscaped(text, end)) end = text.indexOf('"', end + 1)
  return end < 0 ? text.length : end + 1
}

function isEscaped(text: string, index: number): boolean {
  let before = index
  while (text[before - 1] === '\\') before--
  return (index - before) % 2 === 1
}
