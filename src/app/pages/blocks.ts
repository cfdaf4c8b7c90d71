/**
 * The blocks of the information page and of the detail pages: sections such as "Persons (3)" that the user can open and
 * close. A page describes its blocks, and this file loads and shows their content.
 *
 * A block loads its content when the user opens it. An open block also loads its content when the page shows another
 * subject, such as another person. The numbers in the headers are always loaded, even for closed blocks. Failed
 * requests are repeated when the user taps the retry button, or opens the block or the page again.
 */
import type { Query } from '../../catalogue/query.ts'
import './blocks.css'
import '../../components/lists/gridView.ts'
import { gridViewBlock } from '../../components/lists/gridViewBlock.ts'
import { collectLoadFailures, type LoadFailures } from '../../components/loadFailure.ts'
import { mapResult, type Result } from '../../core/deferred.ts'
import { listen, raise } from '../../core/events.ts'
import { type Load, trackLoads } from '../../core/trackLoads.ts'
import { profile } from '../generations.ts'
import { appendRows, type Row } from './rows.ts'

/** The description of a block. Its subject is what the page shows, for example the id of a person. */
export interface Block<Subject> {
  elementId: string
  /** Whether the framework version has no server operation for the block. The block is then removed from the page. */
  isUnsupported?: boolean
  /** Loads the content for a subject, and shows it with the functions of `content`. */
  load(subject: Subject, content: BlockContent): void
  /**
   * Returns the text of the header. `count` is undefined while it is unknown. By default, the text is in the markup.
   */
  headerText?(count?: number): string
  /** Loads the number that the header shows. The result is undefined if the server doesn't know the number. */
  fetchCount?(subject: Subject): Result<number | undefined>
  /** Whether the header shows the previous subject's count until the new one is known. */
  keepsPreviousCount?: boolean
  /** Whether the header keeps the number from `fetchCount` even if the loaded list has a different length. */
  ignoresListLength?: boolean
  /** Whether the markup contains the block's items, so that `load` only sets their texts. They are never removed. */
  hasItemsInMarkup?: boolean
  startsOpen?: boolean
  /** Whether the block is visible for this subject. By default, the block is always visible. */
  isShownFor?(subject: Subject): boolean
  /**
   * Whether the block is opened (true) or closed (false) when the page shows this subject. By default, it stays as the
   * user has left it.
   */
  isOpenFor?(subject: Subject): boolean
}

/** Shows the content that a block has loaded. Does nothing if the block has started another load in the meantime. */
export interface BlockContent {
  /**
   * Waits for the block's main content. Then calls `show`, or shows a failure message with a retry button, and removes
   * the spinner.
   */
  showWhenLoaded<Content>(loading: Result<Content>, show: (content: Content) => void): void
  /** Wraps a callback for a response, so that the callback doesn't run if the response is outdated. */
  ifCurrent<Content>(callback: (content: Content) => void): (content: Content) => void
  /** Adds rows to the block. The first call for a response replaces the previous rows. */
  addRows(rows: Row[]): void
  /** Shows a failure message. Its button calls `retry` or, by default, loads the whole block again. */
  showFailure(retry?: () => void): void
  /** Sets the number in the header. */
  setCount(count: number): void
  removeSpinner(): void
}

interface ListBlockOptions<Subject, Entity> extends Omit<Block<Subject>, 'load'> {
  /** Loads the list. Undefined if the framework version has no server operation for it. */
  fetch: ((subject: Subject, query: Query | undefined) => Result<Entity[]>) | undefined
  /** The query for the shown list. `fetch` gets no query if the entities are only counted. */
  query?: Query
  /**
   * Creates the rows for a list that isn't empty. Rows that need further requests can be added later with
   * `content.addRows`.
   */
  createRows(entities: Entity[], content: BlockContent): Row[]
  /**
   * Returns the message for an empty list. Without a message, an empty list is loaded again when the block is opened.
   */
  emptyMessage?(): string
}

/** Creates the description of a block that shows a list. By default, the header contains the length of the list. */
export function createListBlock<Subject, Entity>(options: ListBlockOptions<Subject, Entity>): Block<Subject> {
  const { fetch: fetchEntities, query, createRows, emptyMessage, ...otherOptions } = options
  if (!fetchEntities) return { ...otherOptions, isUnsupported: true, load() {} }

  function showEntities(entities: Entity[], content: BlockContent): void {
    if (entities.length > 0) content.addRows(createRows(entities, content))
    else content.addRows(emptyMessage ? [{ message: emptyMessage() }] : [])
    content.setCount(entities.length)
  }

  return {
    load(subject, content) {
      // The catalogue may add parameters to the query, so each request gets a copy.
      const loading = fetchEntities(subject, query && { ...query })
      content.showWhenLoaded(loading, entities => showEntities(entities, content))
    },
    fetchCount: subject => mapResult(fetchEntities(subject, undefined), entities => entities.length),
    ...otherOptions,
  }
}

export interface Blocks<Subject> {
  readonly subject: Subject | undefined
  /** Repeats the failed requests of all blocks, including those for the numbers in the headers. */
  retryFailedLoads(): void
  /** Loads the blocks for another subject. If the subject is undefined, hides all blocks. */
  showSubject(subject: Subject | undefined): void
}

export function setUpBlocks<Subject>(page: HTMLElement, descriptions: Block<Subject>[]): Blocks<Subject> {
  const blocks = removeMissingBlocks(descriptions).map(description => new BlockLoader(description))
  const retryFailedLoads = () => {
    for (const block of blocks) block.retryFailedLoads()
  }
  // When the user taps a block's retry button, all failed blocks are loaded again: they often fail at the same time.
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

/** Scrolls both the page's content and its list, because the framework version decides which of them can scroll. */
function scrollToTop(page: HTMLElement): void {
  for (const element of page.querySelectorAll('[data-role="pageContent"], [data-role="gridView"]')) {
    element.scrollTo(0, 0)
  }
}

/** Removes the elements of blocks that this version of the app or its framework doesn't have. Returns the others. */
export function removeMissingBlocks<Description extends Pick<Block<never>, 'elementId' | 'isUnsupported'>>(
  blocks: Description[],
): Description[] {
  const { missingBlocks = [] } = profile
  const isMissing = (block: Description) => block.isUnsupported || missingBlocks.includes(block.elementId)
  for (const { elementId } of blocks.filter(isMissing)) document.getElementById(elementId)?.remove()
  return blocks.filter(block => !isMissing(block))
}

/** Loads and shows the content of one block, and the number in its header. */
class BlockLoader<Subject> {
  readonly #description: Block<Subject>
  readonly #element: HTMLElement
  readonly #failedParts: LoadFailures
  readonly #loads = trackLoads()
  /** The subject that the block shows. Undefined while the block is hidden. */
  #subject: Subject | undefined
  #isLoading = false
  /** Whether a response for the current subject has arrived. */
  #hasResponse = false
  /** The number in the header. Undefined while it is unknown. */
  #count: number | undefined
  /** Whether the number in the header couldn't be loaded, and is requested again with the next retry. */
  #needsCountRetry = false

  constructor(description: Block<Subject>) {
    this.#description = description
    this.#element = document.getElementById(description.elementId)!
    this.#failedParts = collectLoadFailures(this.#element)
    gridViewBlock(this.#element, description.startsOpen ? 'open' : 'collapse')
    listen(this.#element, 'open', () => this.#loadMissingContent())
  }

  /** Removes the content of the previous subject. The caller must load the new content. */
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
    this.#needsCountRetry = false
    this.#setLoading(false)
    if (!hasItemsInMarkup) gridViewBlock(this.#element, 'emptyItems')
    if (headerText && !keepsPreviousCount) gridViewBlock(this.#element, 'setHeaderLabel', headerText())
  }

  loadIfOpen(): void {
    if (gridViewBlock(this.#element, 'isOpen')) this.#loadMissingContent()
  }

  retryFailedLoads(): void {
    this.#failedParts.retry()
    if (this.#needsCountRetry) this.loadCount()
  }

  loadCount(): void {
    const subject = this.#subject
    const { headerText, fetchCount } = this.#description
    if (subject === undefined || !headerText || !fetchCount) return
    this.#needsCountRetry = false
    const onLoaded = (count: number | undefined) => {
      const isOutdated = subject !== this.#subject
      if (!isOutdated) this.#showCount(count)
    }
    const onFailure = () => onLoaded(undefined)
    fetchCount(subject).done(onLoaded, onFailure)
  }

  /**
   * Shows the number in the header. If the number is unknown, for example after a failure, the previous one remains.
   */
  #showCount(count: number | undefined): void {
    this.#count = count ?? this.#count
    this.#needsCountRetry = this.#count === undefined
    const { headerText } = this.#description
    if (headerText) gridViewBlock(this.#element, 'setHeaderLabel', headerText(this.#count))
  }

  /** Loads the whole content if the block has none. Otherwise, only repeats the requests that have failed. */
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

  #createContent(subject: Subject, load: Load): BlockContent {
    const ifCurrent: BlockContent['ifCurrent'] = callback => content => {
      if (load.isOutdated) return
      this.#hasResponse = true
      callback(content)
    }
    const showFailure = (retry = () => this.#load(subject)) => {
      if (!load.isOutdated) raise(this.#element, 'loadFailed', { again: retry })
    }
    const removeSpinner = () => {
      if (!load.isOutdated) this.#setLoading(false)
    }
    let hasPreviousRows = true
    return {
      ifCurrent,
      showFailure,
      removeSpinner,
      showWhenLoaded(loading, show) {
        loading.done(ifCurrent(show), () => showFailure()).done(removeSpinner, removeSpinner)
      },
      addRows: ifCurrent(rows => {
        if (hasPreviousRows) gridViewBlock(this.#element, 'emptyItems')
        hasPreviousRows = false
        appendRows(this.#element, rows, () => !load.isOutdated)
      }),
      setCount: ifCurrent(listLength => {
        const isCountKnown = this.#description.ignoresListLength && this.#count !== undefined
        if (!isCountKnown) this.#showCount(listLength)
      }),
    }
  }

  /** Shows or hides the spinner. A block that has content shows no spinner while that content is replaced. */
  #setLoading(isLoading: boolean): void {
    this.#isLoading = isLoading
    gridViewBlock(this.#element, 'signalLoading', isLoading && !this.#hasContent())
  }
}
