/** Splits long work into chunks, so that the page can respond to the user in between. */

interface ChunkOptions {
  /** Called before each further chunk. If it returns false, the work is cancelled. */
  isWanted?(): boolean
  /** Called before each further chunk. While it returns true, the work is paused. */
  isPaused?(): boolean
  onChunkEnd?(): void
  onEnd?(): void
}

/** Milliseconds after which a chunk ends. The browser needs about the same time to render the chunk's result. */
const chunkTime = 20
/** Even on slow devices, a chunk has at least this many items. A short list is therefore processed at once. */
const minChunkSize = 10
/** While the work is paused, `isPaused` is called again after this many milliseconds. */
const pauseCheckInterval = 300

/** Calls `process` for each item. The first chunk is processed synchronously. */
export function processInChunks<Item>(
  items: readonly Item[],
  process: (item: Item, index: number) => void,
  { isWanted = () => true, isPaused = () => false, onChunkEnd, onEnd }: ChunkOptions = {},
): void {
  let processedCount = 0

  function processChunk() {
    const end = performance.now() + chunkTime
    while (processedCount < items.length) {
      process(items[processedCount]!, processedCount)
      processedCount++
      if (processedCount % minChunkSize === 0 && performance.now() >= end) break
    }
    onChunkEnd?.()
    if (processedCount < items.length) setTimeout(continueIfWanted)
    else onEnd?.()
  }

  function continueIfWanted() {
    if (!isWanted()) return
    if (isPaused()) setTimeout(continueIfWanted, pauseCheckInterval)
    else processChunk()
  }

  processChunk()
}
