/**
 * The blocks of the information page and of the detail pages: sections such as "Persons (3)" that the user can open and
 * close. A page describes its blocks, and this file decides when each one loads its content and which responses are
 * outdated.
 *
 * A block loads its content when the user opens it. If it is open already, it does so when the page shows another
 * subject, such as another person. The numbers in the headers are always loaded, also for closed blocks. What couldn't
 * be loaded is requested again when the user taps the retry button, or opens the block or the page again.
 */
import type { Query } from '../../catalogue/query.ts'
import './blocks.css'
import '../../components/lists/gridView.ts'
import { gridViewBlock } from '../../components/lists/gridViewBlock.ts'
import { collectLoadFailures, type LoadFailures } from '../../components/loadFailure.ts'
import { mapResult, type Result } from '../../core/deferred.ts'
import { listen, raise } from '../../core/events.ts'
import { trackLoads } from '../../core/trackLoads.ts'
import { profile } from '../generations.ts'
import { appendRows, type Row } from './rows.ts'

/** Describes a block. The subject is what the page shows, for example the id of a person. */
export interface Block<Subject> {
  elementId: string
  /** Whether the framework has no operation that could fill the block. The block is then removed from the page. */
  isUnsupported?: boolean
  /** Loads the content for the subject and shows it with the functions of `content`. */
  load(subject: Subject, content: BlockContent): void
  /** Returns the header's text. The count is undefined until it is known. By default, the header isn't changed. */
  headerText?(count?: number): string
  /** Loads the number for the header. Its value can be undefined if the server doesn't return the number. */
  fetchCount?(subject: Subject): Result<number | undefined>
  /** Whether the header shows the previous subject's count until the new one is known. */
  keepsPreviousCount?: boolean
  /** Whether the header continues to show the number from `fetchCount` if the loaded list has another length. */
  ignoresListLength?: boolean
  /** Whether the block's items are in the page's markup. They are never removed, and `load` only sets their texts. */
  hasItemsInMarkup?: boolean
  startsOpen?: boolean
  /** Whether the block is visible for this subject. By default, it always is. */
  isShownFor?(subject: Subject): boolean
  /** Whether the block is opened or closed for this subject. By default, it stays as the user left it. */
  isOpenFor?(subject: Subject): boolean
}

/** Shows the loaded content in a block. If the block has started another load since, its functions do nothing. */
export interface BlockContent {
  /**
   * Shows the block's main content when it is loaded, and removes the busy sign. A failure is shown with a retry
   * button.
   */
  showWhenLoaded<Content>(loading: Result<Content>, show: (content: Content) => void): void
  /** Returns a callback that only runs if its response isn't outdated. */
  ifCurrent<Content>(callback: (content: Content) => void): (content: Content) => void
  /** Adds rows. The first call replaces the previous content. */
  addRows(rows: Row[]): void
  /** Shows that something couldn't be loaded. The user can `retry` that part or, by default, the whole block. */
  showFailure(retry?: () => void): void
  /** Sets the number in the header. */
  setCount(count: number): void
  removeBusySign(): void
}

interface ListBlock<Subject, Entity> extends Omit<Block<Subject>, 'load'> {
  /** Loads the list. Undefined if the framework has no operation for it. */
  fetch: ((subject: Subject, query: Query | undefined) => Result<Entity[]>) | undefined
  /** The query for the list. The list is loaded without it if only its length is needed. */
  query?: Query
  /**
   * Returns the rows for a list that isn't empty. Rows that require more requests can be added later through `content`.
   */
  rows(entities: Entity[], content: BlockContent): Row[]
  /**
   * Returns the message for an empty list. Without a message, an empty list is loaded again when the block is opened.
   */
  emptyMessage?(): string
}

/** Describes a block that shows a list, with the list's length in its header. */
export function listBlock<Subject, Entity>({
  fetch,
  query,
  rows,
  emptyMessage,
  ...block
}: ListBlock<Subject, Entity>): Block<Subject> {
  if (!fetch) return { ...block, isUnsupported: true, load() {} }
  const emptyRows = () => (emptyMessage ? [{ message: emptyMessage() }] : [])
  return {
    load(subject, content) {
      content.showWhenLoaded(fetch(subject, query), entities => {
        content.addRows(entities.length > 0 ? rows(entities, content) : emptyRows())
        content.setCount(entities.length)
      })
    },
    fetchCount: subject => mapResult(fetch(subject, undefined), entities => entities.length),
    ...block,
  }
}

export interface Blocks<Subject> {
  readonly subject: Subject | undefined
  /** Loads everything again that couldn't be loaded, including the numbers in the headers. */
  retryFailedLoads(): void
  /** Shows another subject in all blocks. Without a subject, all blocks are hidden. */
  showSubject(subject: Subject | undefined): void
}

export function setUpBlocks<Subject>(page: HTMLElement, descriptions: Block<Subject>[]): Blocks<Subject> {
  const blocks = removeMissingBlocks(descriptions).map(description => new BlockLoader(description))
  const retryFailedLoads = () => {
    for (const block of blocks) block.retryFailedLoads()
  }
  // If one block couldn't be loaded, the others usually failed as well. A single tap retries all of them.
  listen(page, 'askedAgain', retryFailedLoads)
  let currentSubject: Subject | undefined
  return {
    get subject() {
      return currentSubject
    },
    retryFailedLoads,
    showSubject(subject) {
      currentSubject = subject
      scrollToTop(page)
      for (const block of blocks) block.setSubject(subject)
      for (const block of blocks) block.loadIfOpen()
      for (const block of blocks) block.loadCount()
    },
  }
}

/** Scrolls the page's content and its list: which of them scrolls depends on the framework version. */
function scrollToTop(page: HTMLElement): void {
  for (const element of page.querySelectorAll('[data-role="pageContent"], [data-role="gridView"]')) {
    element.scrollTo(0, 0)
  }
}

/** Removes the elements of blocks that the page's framework or generation doesn't have. Returns the other blocks. */
export function removeMissingBlocks<Description extends Pick<Block<never>, 'elementId' | 'isUnsupported'>>(
  blocks: Description[],
): Description[] {
  const { missingBlocks = [] } = profile
  const isMissing = (block: Description) => block.isUnsupported || missingBlocks.includes(block.elementId)
  for (const { elementId } of blocks.filter(isMissing)) document.getElementById(elementId)?.remove()
  return blocks.filter(block => !isMissing(block))
}

/** Loads the content and the count of one block, whenever its description and the user's actions require it. */
class BlockLoader<Subject> {
  readonly #description: Block<Subject>
  readonly #element: HTMLElement
  readonly #failedParts: LoadFailures
  readonly #loads = trackLoads()
  /** Undefined while the block is hidden. */
  #subject: Subject | undefined
  #isLoading = false
  #hasResponse = false
  #count: number | undefined
  #isCountMissing = false

  constructor(description: Block<Subject>) {
    this.#description = description
    this.#element = document.getElementById(description.elementId)!
    this.#failedParts = collectLoadFailures(this.#element)
    gridViewBlock(this.#element, description.startsOpen ? 'open' : 'collapse')
    listen(this.#element, 'open', () => this.#loadMissingContent())
  }

  /** Removes the previous subject's content, without loading the new content yet. */
  setSubject(subject: Subject | undefined): void {
    const { isShownFor, isOpenFor } = this.#description
    const isShown = subject !== undefined && (!isShownFor || isShownFor(subject))
    this.#subject = isShown ? subject : undefined
    this.#clear()
    gridViewBlock(this.#element, isShown ? 'show' : 'hide')
    if (isShown && isOpenFor) gridViewBlock(this.#element, isOpenFor(subject) ? 'open' : 'collapse')
  }

  #clear(): void {
    const { headerText, keepsPreviousCount, hasItemsInMarkup } = this.#description
    this.#loads.ignoreAll()
    this.#failedParts.clear()
    this.#hasResponse = false
    this.#count = undefined
    this.#isCountMissing = false
    this.#setLoading(false)
    if (!hasItemsInMarkup) gridViewBlock(this.#element, 'emptyItems')
    if (headerText && !keepsPreviousCount) gridViewBlock(this.#element, 'setHeaderLabel', headerText())
  }

  loadIfOpen(): void {
    if (gridViewBlock(this.#element, 'isOpen')) this.#loadMissingContent()
  }

  retryFailedLoads(): void {
    this.#failedParts.retry()
    if (this.#isCountMissing) this.loadCount()
  }

  loadCount(): void {
    const subject = this.#subject
    const { headerText, fetchCount } = this.#description
    if (subject === undefined || !headerText) return
    this.#isCountMissing = false
    const onEnd = (count?: number) => {
      if (subject === this.#subject) this.#showCount(count)
    }
    fetchCount?.(subject).done(onEnd, () => onEnd(undefined))
  }

  /** Shows the count in the header. Without a count, for example after a failure, the last known one remains. */
  #showCount(count: number | undefined): void {
    this.#count = count ?? this.#count
    this.#isCountMissing = this.#count === undefined
    const { headerText } = this.#description
    if (headerText) gridViewBlock(this.#element, 'setHeaderLabel', headerText(this.#count))
  }

  /** Loads the whole content or, if the block already has content, only the parts that have failed. */
  #loadMissingContent(): void {
    if (this.#subject === undefined || this.#isLoading) return
    if (this.#hasContent()) this.#failedParts.retry()
    else this.#load(this.#subject)
  }

  #hasContent(): boolean {
    return this.#description.hasItemsInMarkup ? this.#hasResponse : gridViewBlock(this.#element, 'hasItems') === true
  }

  #load(subject: Subject): void {
    this.#failedParts.clear()
    this.#setLoading(true)
    this.#description.load(subject, this.#createContent(subject, this.#loads.start()))
  }

  #createContent(subject: Subject, isCurrent: () => boolean): BlockContent {
    const ifCurrent: BlockContent['ifCurrent'] = callback => content => {
      if (!isCurrent()) return
      this.#hasResponse = true
      callback(content)
    }
    const showFailure = (retry = () => this.#load(subject)) => {
      if (isCurrent()) raise(this.#element, 'loadFailed', { again: retry })
    }
    const removeBusySign = () => {
      if (isCurrent()) this.#setLoading(false)
    }
    let hasPreviousRows = true
    return {
      ifCurrent,
      showFailure,
      removeBusySign,
      showWhenLoaded(loading, show) {
        loading.done(ifCurrent(show), () => showFailure()).done(removeBusySign, removeBusySign)
      },
      addRows: ifCurrent(rows => {
        if (hasPreviousRows) gridViewBlock(this.#element, 'emptyItems')
        hasPreviousRows = false
        appendRows(this.#element, rows, isCurrent)
      }),
      setCount: ifCurrent(listLength => {
        const isCountKnown = this.#description.ignoresListLength && this.#count !== undefined
        if (!isCountKnown) this.#showCount(listLength)
      }),
    }
  }

  /** Shows the busy sign only in a block without content: previous content remains visible until it is replaced. */
  #setLoading(isLoading: boolean): void {
    this.#isLoading = isLoading
    gridViewBlock(this.#element, 'signalLoading', isLoading && !this.#hasContent())
  }
}
