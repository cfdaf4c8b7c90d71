/** Fills long lists bit by bit: the first rows are there when the call returns. */
import { processInChunks } from '../../core/processInChunks.ts'

export function appendInChunks<Record>(
  list: Element | null | undefined,
  records: readonly Record[],
  newRow: (record: Record, index: number) => Element,
  options: { isWanted?(): boolean; onEnd?(): void } = {},
): void {
  const rows = new DocumentFragment()
  const onChunkEnd = () => list?.append(rows)
  // What the user doesn't look at leaves the processor to what they do.
  const page = list?.closest('[data-role="page"]')
  const isPaused = () => page != null && !page.hasAttribute('data-active')
  processInChunks(records, (record, index) => rows.append(newRow(record, index)), { ...options, onChunkEnd, isPaused })
}
