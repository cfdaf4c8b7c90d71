import { refTypes } from '../../../core/enums.ts'
import type { Example } from '../../../core/example.ts'
import { framework } from '../../../core/framework.ts'
import { exampleUsers, newExamplePage } from '../examplePage.ts'
import { newCommentBox } from './commentBox.ts'

export default {
  title: 'Comment box',
  /** The demo's errand 17, or the one in the address: `&errand=18` has no comments, 19 has 200. Before 2.3, task 1. */
  show(body) {
    const container = newExamplePage(body, 'pageComments')
    container.style.height = '100%'
    const errandId = new URLSearchParams(location.search).get('errand') ?? 17
    const commented = framework.atLeast('2.3')
      ? { entityType: refTypes.ERRAND, entityId: errandId }
      : { entityType: refTypes.OPERATIONSMANAGEMENTTASK, entityId: 1 }
    newCommentBox(container, { ...commented, taggables: exampleUsers, header: '<span>Errand</span>' })
  },
} satisfies Example
