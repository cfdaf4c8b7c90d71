/** Fills long lists in chunks, so that the page can respond to the user in between. */
import { processInChunks } from '../../core/processInChunks.ts'

/** Creates a row for each entry and appends it to the list. The first rows are in the list when this call returns. */
export function appendInChunks<Entry>(
  list: Element | null | undefined,
  entries: readonly Entry[],
  createRow: (entry: Entry, index: number) => Element,
  options: { isWanted?(): boolean; onEnd?(): void } = {},
): void {
  const newRows = new DocumentFragment()
  const addRow = (entry: Entry, index: number) => newRows.append(createRow(entry, index))
  const appendNewRows = () => list?.append(newRows)
  const page = list?.closest('[data-role="page"]')
  const isPageHidden = () => page != null && !page.hasAttribute('data-active')
  // Pauses while the list's page is hidden, so that the visible page stays fast.
  processInChunks(entries, addRow, { ...options, onChunkEnd: appendNewRows, isPaused: isPageHidden })
}
