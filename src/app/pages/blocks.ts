/**
 * The blocks of the information and detail pages. A page describes its blocks; this file decides when each one asks for
 * its content, and which answers still count.
 *
 * A block is filled when it is open as the page turns to another subject, or when the user opens it. One that holds
 * items is not asked again until the page turns. Counts are asked for at once, so that a folded block shows its number.
 * What can't be read is asked for again when the user wants it, or opens the block or the page again.
 */

import type { Query } from '../../catalogue/query.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { expectList } from '../../catalogue/responseContent.ts'
import './blocks.css'
import '../../components/lists/gridView.ts'
import { gridViewBlock } from '../../components/lists/gridViewBlock.ts'
import { collectLoadFailures, type LoadFailures } from '../../components/loadFailure.ts'
import { listen, raise } from '../../core/events.ts'
import { trackLoads } from '../../core/trackLoads.ts'
import { profile } from '../generations.ts'
import { appendRows, type Row } from './rows.ts'

export interface Block<Subject> {
  /** The id of the block's element. */
  element: string
  /** The framework knows nothing that could fill it. */
  isMissing?: boolean
  fill(subject: Subject, filling: Filling): void
  /** The header's text, with the count once it is known. Without this the header stays as the markup has it. */
  header?(count?: number): string
  /** Calls back without a count when the server doesn't tell it. */
  count?(subject: Subject, onCount: (count?: number) => void): void
  /** The header shows the earlier subject's count until the new one is there. */
  keepsCount?: boolean
  /** The count is no list's length: it stands, however long the list is. */
  hasOwnCount?: boolean
  /** The items stand in the markup: they are filled once for each subject, and never taken away. */
  hasFixedItems?: boolean
  startsOpen?: boolean
  /** Whether the block is there for this subject; it always is without this. */
  isShownFor?(subject: Subject): boolean
  /** Whether the block opens or folds for this subject; without this it stays as the user left it. */
  opensFor?(subject: Subject): boolean
}

/** What a block's `fill` works with. Nothing of it has an effect once the block waits for something newer. */
export interface Filling {
  /** Hands an answer on only while it is still awaited. */
  awaited<Answer>(onAnswer: (answer: Answer) => void): (answer: Answer) => void
  /** The first rows take the place of whatever stands in the block. */
  add(rows: Row[]): void
  /** Tells at the block's end that something is missing. It is asked for `again`, or else the whole block is. */
  fail(again?: () => void): void
  /** The header tells how many there are. */
  setCount(count: number): void
  /** Ends the loading signal. */
  end(): void
}

export type Call<Answer> = [
  query: Query | undefined,
  onSuccess: (answer: Answer | undefined) => void,
  events?: RequestEvents,
]

/** A catalogue operation, or a choice between several. */
export type Ask<Subject, Answer> = (subject: Subject, ...call: Call<Answer>) => void

interface List<Subject, Entity> extends Omit<Block<Subject>, 'fill'> {
  /** A framework may lack the operation: its pages lack the block then. */
  get: Ask<Subject, Entity[]> | undefined
  query?: Query
  /** What needs further answers is added later, through `filling`. */
  rows(entities: Entity[], filling: Filling): Row[]
  /** Stands in an empty list. A list without it stays empty, and asks again whenever it is opened. */
  empty?(): string
}

/** A block that shows a list, and the list's length in its header. */
export function listBlock<Subject, Entity>({
  get,
  query,
  rows,
  empty,
  ...block
}: List<Subject, Entity>): Block<Subject> {
  if (!get) return { ...block, isMissing: true, fill() {} }
  return {
    fill(subject, filling) {
      const rowsOf = (found: Entity[]) => {
        if (found.length > 0) return rows(found, filling)
        return empty ? [{ note: empty() }] : []
      }
      const show = filling.awaited((found: Entity[]) => {
        filling.add(rowsOf(found))
        filling.setCount(found.length)
      })
      const events = { onAnyError: () => filling.fail(), onComplete: filling.end }
      get(subject, query && { ...query }, expectList(show, events), events)
    },
    count: (subject, onCount) => get(subject, undefined, ...counting(onCount)),
    ...block,
  }
}

/** The callbacks of a request for a list of which only the length counts. */
export function counting(onCount: (count?: number) => void) {
  const events = { onAnyError: () => onCount() }
  return [expectList(found => onCount(found.length), events), events] as const
}

export interface Blocks<Subject> {
  readonly subject: Subject | undefined
  /** Asks again for all that could not be read, the numbers in the headers included. */
  readMissing(): void
  /** Shows another subject; without one every block is hidden. */
  turnTo(subject: Subject | undefined): void
}

export function setUpBlocks<Subject>(page: HTMLElement, descriptions: Block<Subject>[]): Blocks<Subject> {
  const blocks = keepPresent(descriptions).map(description => new ShownBlock(description))
  const readMissing = () => {
    for (const block of blocks) block.readMissing()
  }
  // As a rule the server has failed all blocks together.
  listen(page, 'askedAgain', readMissing)
  let subject: Subject | undefined
  return {
    get subject() {
      return subject
    },
    readMissing,
    turnTo(next) {
      subject = next
      scrollToTop(page)
      for (const block of blocks) block.turnTo(next)
      for (const block of blocks) block.fillIfOpen()
      for (const block of blocks) block.count()
    },
  }
}

/** Every subject is read from its start. Depending on the framework, the page's content scrolls or the list in it. */
function scrollToTop(page: HTMLElement): void {
  for (const element of page.querySelectorAll('[data-role="pageContent"], [data-role="gridView"]'))
    element.scrollTo(0, 0)
}

/** Takes the blocks that the page's framework or generation lacks out of the page, and answers the others. */
export function keepPresent<Described extends { element: string; isMissing?: boolean }>(
  blocks: Described[],
): Described[] {
  const { missingBlocks = [] } = profile
  return blocks.filter(({ element, isMissing }) => {
    if (!isMissing && !missingBlocks.includes(element)) return true
    document.getElementById(element)?.remove()
    return false
  })
}

class ShownBlock<Subject> {
  readonly #description: Block<Subject>
  readonly #element: HTMLElement
  readonly #missing: LoadFailures
  readonly #loads = trackLoads()
  /** Undefined while the block is hidden. */
  #subject: Subject | undefined
  #isLoading = false
  #isAnswered = false
  #count: number | undefined
  #lacksCount = false

  constructor(description: Block<Subject>) {
    this.#description = description
    this.#element = document.getElementById(description.element)!
    this.#missing = collectLoadFailures(this.#element)
    gridViewBlock(this.#element, description.startsOpen ? 'open' : 'collapse')
    listen(this.#element, 'open', () => this.#fill())
  }

  turnTo(next: Subject | undefined): void {
    const { header, keepsCount, hasFixedItems, isShownFor, opensFor } = this.#description
    const isShown = next !== undefined && (!isShownFor || isShownFor(next))
    this.#subject = isShown ? next : undefined
    this.#loads.start()
    this.#missing.clear()
    this.#isAnswered = false
    this.#count = undefined
    this.#lacksCount = false
    this.#signalLoading(false)
    if (!hasFixedItems) gridViewBlock(this.#element, 'emptyItems')
    if (header && !keepsCount) gridViewBlock(this.#element, 'setHeaderLabel', header())
    gridViewBlock(this.#element, isShown ? 'show' : 'hide')
    if (isShown && opensFor) gridViewBlock(this.#element, opensFor(next) ? 'open' : 'collapse')
  }

  fillIfOpen(): void {
    if (gridViewBlock(this.#element, 'isOpen')) this.#fill()
  }

  readMissing(): void {
    this.#missing.retry()
    if (this.#lacksCount) this.count()
  }

  /** An answer leaves at least a note that there is nothing, except in a list that has none. */
  #isFilled(): boolean {
    return this.#description.hasFixedItems ? this.#isAnswered : gridViewBlock(this.#element, 'hasItems') === true
  }

  count(): void {
    const subject = this.#subject
    const { header, count } = this.#description
    if (subject === undefined || !header) return
    this.#lacksCount = false
    count?.(subject, found => {
      if (subject === this.#subject) this.#setCount(found)
    })
  }

  /** The list may have told the number before a request for the number alone fails. */
  #setCount(count: number | undefined): void {
    this.#count = count ?? this.#count
    this.#lacksCount = this.#count === undefined
    const { header } = this.#description
    if (header) gridViewBlock(this.#element, 'setHeaderLabel', header(this.#count))
  }

  #fill(): void {
    if (this.#subject === undefined || this.#isLoading) return
    if (this.#isFilled()) this.#missing.retry()
    else this.#load(this.#subject)
  }

  /** What stands in the block stays until its successor is there. */
  #load(subject: Subject): void {
    this.#missing.clear()
    this.#signalLoading(true)
    const isNewest = this.#loads.start()
    const awaited: Filling['awaited'] = onAnswer => answer => {
      if (!isNewest()) return
      this.#isAnswered = true
      onAnswer(answer)
    }
    let isFirst = true
    this.#description.fill(subject, {
      awaited,
      add: awaited(rows => {
        if (isFirst) gridViewBlock(this.#element, 'emptyItems')
        isFirst = false
        appendRows(this.#element, rows, isNewest)
      }),
      fail: (again = () => this.#load(subject)) => {
        if (isNewest()) raise(this.#element, 'loadFailed', { again })
      },
      setCount: awaited(length => this.#setCount(this.#description.hasOwnCount ? (this.#count ?? length) : length)),
      end: () => {
        if (isNewest()) this.#signalLoading(false)
      },
    })
  }

  #signalLoading(on: boolean): void {
    this.#isLoading = on
    gridViewBlock(this.#element, 'signalLoading', on && !this.#isFilled())
  }
}
