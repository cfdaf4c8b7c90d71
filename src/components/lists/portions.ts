/** Fills long lists bit by bit: the first rows are there when the call returns. */
import { inPortions } from '../../core/portions.ts'

export function appendInPortions<Record>(
  list: Element | null | undefined,
  records: readonly Record[],
  newRow: (record: Record, index: number) => Element,
  options: { isWanted?(): boolean; onEnd?(): void } = {},
): void {
  const rows = new DocumentFragment()
  const onPortion = () => list?.append(rows)
  inPortions(records, (record, index) => rows.append(newRow(record, index)), { ...options, onPortion })
}
