import type { Example } from '../../core/example.ts'
import { newExamplePage } from './examplePage.ts'
import { newHeader1, newHeader2, newHeader3 } from './header.ts'
import { newTableLayout, tableLayout } from './tableLayout.ts'

export default {
  title: 'Headings and table layout',
  show(body, { print }) {
    const container = newExamplePage(body)
    newHeader1(container, { value: 'A heading' })
    newHeader2(container, { value: 'Its <i>second</i> level, with markup', forceAppendValue: true })
    newHeader3(container, { value: 'Its third level, with <i>plain text</i>' })
    const table = newTableLayout(container, { styleClass: 'fixed' })
    tableLayout(table, 'at', 0, 0, { content: 'A cell of 90 %', width: '90%' })
    tableLayout(table, 'at', 0, 1, { content: '10 %', width: '10%', textAlign: 'right' })
    tableLayout(table, 'at', 2, 0, {
      content: 'The third row. The second one was created with it, and is empty.',
      onReady: cell => print('onReady received', cell?.textContent ?? 'nothing'),
    })
  },
} satisfies Example
