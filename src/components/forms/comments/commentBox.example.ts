import type { Example } from '../../../core/example.ts'
import { exampleUsers, newExamplePage } from '../examplePage.ts'
import { newCommentBox } from './commentBox.ts'

export default {
  title: 'Comment box',
  /** The demo's errand 17; 18 has no comments, 19 has 200. Any other: `&errand=19` in the address. */
  show(body) {
    const container = newExamplePage(body, 'pageComments')
    container.style.height = '100%'
    const entityId = new URLSearchParams(location.search).get('errand') ?? 17
    newCommentBox(container, { entityType: 40, entityId, taggables: exampleUsers, header: '<span>Errand</span>' })
  },
} satisfies Example
