/** Fills a long list without blocking the page. The first rows are in the list when the call returns. */
import { processInChunks } from '../../core/processInChunks.ts'

export function appendInChunks<Entry>(
  list: Element | null | undefined,
  entries: readonly Entry[],
  newRow: (entry: Entry, index: number) => Element,
  options: { isWanted?(): boolean; onEnd?(): void } = {},
): void {
  const newRows = new DocumentFragment()
  const addRow = (entry: Entry, index: number) => newRows.append(newRow(entry, index))
  const onChunkEnd = () => list?.append(newRows)
  // Pauses while the list's page is hidden, so that the shown page stays fast.
  const page = list?.closest('[data-role="page"]')
  const isPaused = () => page != null && !page.hasAttribute('data-active')
  processInChunks(entries, addRow, { ...options, onChunkEnd, isPaused })
}
