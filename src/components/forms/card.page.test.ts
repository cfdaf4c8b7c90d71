import { expect, test } from 'vitest'
import { type CardOptions, card, newCard } from './card.ts'

test.each<[CardOptions, string, string[], string[]]>([
  [{}, '', ['contentBar'], []],
  [
    { status: 'error', type: 'link' },
    'hasStatus hasError isLink hasActionBar',
    ['statusBar', 'contentBar', 'actionBar'],
    ['', 'icon', ''],
  ],
  [{ status: 'other', topBadgeText: '3' }, 'hasActionBar', ['statusBar', 'contentBar', 'actionBar'], ['3', 'icon', '']],
  [
    { thumbnail: 'data:,', topBadgeText: '3', bottomBadgeText: ' ', actionButtonPosition: 'top' },
    'hasThumbnail hasActionBar',
    ['thumbnailBar', 'contentBar', 'actionBar'],
    ['icon', '', ' '],
  ],
])('a card with %j has the classes "%s" and the bars %j', (options, classes, bars, rows) => {
  const element = newCard(document.body, options)
  const cells = [...element.querySelectorAll<HTMLElement>(':scope > table > tbody > tr > td')]
  expect([element.className, cells.map(({ className }) => className)]).toEqual([classes, bars])
  const actions = [...(card(element, 'getActionBar')?.querySelectorAll('td') ?? [])]
  expect(actions.map(({ className, textContent }) => className || textContent)).toEqual(rows)
})

test('a tap on the action of a card is heard there first, and then by the card', () => {
  const heard: string[] = []
  const element = newCard(document.body, {
    type: 'option',
    onActionButtonClick: () => heard.push('action'),
    onClick: () => heard.push('card'),
  })
  const [content, action] = element.querySelectorAll<HTMLElement>('[role="button"]')
  action!.click()
  expect(heard).toEqual(['action', 'card'])
  content!.click()
  expect(heard).toEqual(['action', 'card', 'card'])
  // One that held another would be all that screen readers find.
  expect([action!.ariaLabel, element.querySelector('[role="button"] [role="button"]')]).toEqual(['More', null])
})
