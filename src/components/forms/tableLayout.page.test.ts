import { expect, test } from 'vitest'
import { setFrameworkVersion } from '../../../test/frameworkVersion.ts'
import { newTableLayout, tableLayout } from './tableLayout.ts'

test('creates the missing rows and cells before a cell, with the same options', () => {
  const table = newTableLayout(document.body, { styleClass: 'fixed' })
  tableLayout(table, 'at', 2, 1, {
    styleClass: 'wide',
    span: 2,
    css: { color: 'red' },
    width: 40,
    content: 'a<b>b</b>',
  })
  const cell = '<td class="wide" colspan="2" style="color: red;'
  expect(table.innerHTML).toBe(
    `<tbody><tr></tr><tr></tr><tr>${cell}"></td>${cell} width: 40px;">a<b>b</b></td></tr></tbody>`,
  )
  expect(tableLayout(table, 'getNumberOfRows')).toBe(3)
})

test('changes the size and alignment of an existing cell, but not its id and span', () => {
  const table = newTableLayout(document.body)
  tableLayout(table, 'at', 0, 0, { id: 'first', textAlign: 'center', content: 'one' })
  tableLayout(table, 'at', 0, 0, { id: 'second', textAlign: 'right', span: 3, width: '90%' })
  tableLayout(table, 'hideRow', 0)
  const cell = tableLayout(table, 'getRow', 0)!.cells[0]!
  expect([cell.id, cell.colSpan, cell.style.width, cell.textContent]).toEqual(['first', 1, '90%', 'one'])
  expect([getComputedStyle(cell).textAlign, tableLayout(table, 'getRow', 0)!.hidden]).toEqual(['right', true])
  tableLayout(table, 'showRow', 7)
  expect(tableLayout(table, 'getRow', 7)).toBe(null)
  tableLayout(table, 'emptyContent')
  expect(tableLayout(table, 'getNumberOfRows')).toBe(0)
})

test('calls `onReady` when the cell has its content, and passes the cell since framework 2.4', () => {
  const table = newTableLayout(document.body)
  const calls: unknown[] = []
  const onReady = function (this: HTMLElement, ...args: unknown[]) {
    calls.push([this.textContent, args.length])
  }
  tableLayout(table, 'at', 0, 0, { content: 'one', onReady })
  setFrameworkVersion('2.3')
  tableLayout(table, 'at', 0, 0, { content: 'two', onReady })
  expect(calls).toEqual([
    ['one', 1],
    ['two', 0],
  ])
})
