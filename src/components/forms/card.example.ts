import type { Example } from '../../core/example.ts'
import { type CardOptions, card, newCard } from './card.ts'
import { newExamplePage } from './examplePage.ts'

const cards: CardOptions[] = [
  { status: 'info', type: 'link', topBadgeText: '3', bottomBadgeText: '12 m²' },
  { status: 'warning', type: 'option' },
  { status: 'error', topBadgeText: 'late' },
  { status: 'success', styleClass: 'isSelected' },
  { styleClass: 'unread', type: 'option', actionButtonPosition: 'top' },
  {},
]

export default {
  title: 'Card',
  show(body, { print }) {
    const container = newExamplePage(body)
    for (const options of cards) {
      const element = newCard(container, {
        ...options,
        onClick: () => print('card'),
        onActionButtonClick: () => print('action'),
      })
      card(element, 'getContentBar')!.append('Wing B, Floor 2: ', JSON.stringify(options))
    }
  },
} satisfies Example
