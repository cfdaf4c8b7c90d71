import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { dataTable, newDataTable } from './dataTable.ts'

test('shows headers, and cells with texts or with content that the caller adds', () => {
  const box = newDataTable(document.body, { header: 'Articles' })
  dataTable(box, 'clearRows')
  dataTable(box, 'addHeaders', [{ content: '<b>' }, {}])
  const afterInit = vi.fn()
  const cells = [
    { content: 0, align: 'right' as const },
    { content: (cell: HTMLElement) => cell.append('own'), styleClass: 'a b' },
    { content: null },
  ]
  dataTable(box, 'addRow', { cells, afterInit })
  expect(box.innerHTML).toBe(
    '<div class="tableHeader">Articles</div><table><thead><tr><th>&lt;b&gt;</th><th>&nbsp;</th></tr></thead>' +
      '<tbody><tr><td class="right">0</td><td class="a b">own</td><td></td></tr></tbody></table>',
  )
  expect(afterInit).toHaveBeenCalledWith(box.querySelector('tbody > tr'))
})

test('fades at the edge until the last column is visible, and scrolls with the arrow keys', async () => {
  const box = newDataTable(document.body)
  dataTable(box, 'addHeaders', [{ content: 'Name' }])
  const isFaded = () => getComputedStyle(box).maskImage !== 'none'
  await new Promise(requestAnimationFrame)
  expect([isFaded(), box.tabIndex]).toEqual([false, -1])
  dataTable(box, 'addHeaders', Array(100).fill({ content: 'Amount' }))
  await expect.poll(isFaded).toBe(true)
  await userEvent.tab()
  expect(document.activeElement).toBe(box)
  await userEvent.keyboard('{ArrowRight}')
  await expect.poll(() => box.scrollLeft).toBeGreaterThan(0)
  box.scrollTo({ left: box.scrollWidth })
  await expect.poll(isFaded).toBe(false)
})

test('calls the listener of a row with the row as `this`', () => {
  const box = newDataTable(document.body)
  const clickedRows: HTMLElement[] = []
  dataTable(box, 'addRow', {
    onClick() {
      clickedRows.push(this)
    },
  })
  const row = box.querySelector<HTMLElement>('.clickable')!
  row.click()
  dataTable(box, 'clearRows')
  expect([clickedRows, box.querySelectorAll('tbody > tr').length]).toEqual([[row], 0])
})
