/** Shows the comments of an errand, with users who can be mentioned. */
import { refTypes } from '../../../core/enums.ts'
import type { Example } from '../../../core/example.ts'
import { framework } from '../../../core/framework.ts'
import { exampleUsers, newExamplePage } from '../examplePage.ts'
import { newCommentBox } from './commentBox.ts'

export default {
  title: 'Comment box',
  /**
   * Shows the comments on an errand of the demo. The URL can name the errand: `&errand=17`, the default, has a few
   * comments, 18 has none, and 19 has 200. Before framework 2.3, shows the comments on task 1.
   */
  show(body) {
    const container = newExamplePage(body, 'pageComments')
    container.style.height = '100%'
    const errandId = new URLSearchParams(location.search).get('errand') ?? 17
    const record = framework.atLeast('2.3')
      ? { entityType: refTypes.ERRAND, entityId: errandId }
      : { entityType: refTypes.OPERATIONSMANAGEMENTTASK, entityId: 1 }
    newCommentBox(container, { ...record, taggables: exampleUsers, header: '<span>Errand</span>' })
  },
} satisfies Example
