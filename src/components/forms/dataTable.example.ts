import type { Example } from '../../core/example.ts'
import { dataTable, newDataTable } from './dataTable.ts'
import { newExamplePage } from './examplePage.ts'

const articles = [
  ['Lamp', 2, 149.5],
  ['Cable, 10 m', 1, 89],
  ['Switch', 4, 39.9],
  ['Screws', 100, 12],
  ['Socket', 3, 59],
] as const

export default {
  title: 'Data table',
  show(body, { print }) {
    const table = newDataTable(newExamplePage(body), { header: 'Articles' })
    dataTable(table, 'addHeaders', [{ content: 'Name' }, { content: 'Number' }, { content: 'Price' }])
    for (const [name, count, price] of articles) {
      const cells = [
        { content: name },
        { content: count, align: 'center' },
        { content: price, align: 'right' },
      ] as const
      dataTable(table, 'addRow', { cells, onClick: () => print(name) })
    }
  },
} satisfies Example
