/** The interface that article tables offer to the row editor. */

import type { ArticleTable } from '../catalogue/records.ts'
import type { Result } from '../core/deferred.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import type { Field } from './field.ts'
import type { Value } from './saving.ts'

export type TableQuery = {
  /** The value that was entered last. The server computes other cells of the row from this value. */
  contextValue?: Value
}

export interface ArticleField {
  readonly field: Field
  /** The table as the field shows it. The server may have newer values. */
  readonly table: ArticleTable
  /** Requests the table without showing it. */
  fetchTable(query?: TableQuery): Result<ArticleTable, FailedResponse>
  showTable(table: ArticleTable): void
  /**
   * Requests the table and shows it. If a new field has replaced this one, refreshes and returns the new field instead.
   */
  refresh(): Result<ArticleField, void>
  /** Waits for the pending saves, then returns the table with all saved values. */
  loadCurrentTable(): Result<ArticleTable, void>
  /** Opens the editor of the row that was added last. */
  openNewRow(): void
}
