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
])('a card with %j has the classes "%s", the bars %j and the actions %j', (options, className, barNames, actions) => {
  const element = newCard(document.body, options)
  const bars = [...element.querySelectorAll<HTMLElement>(':scope > table > tbody > tr > td')]
  expect([element.className, bars.map(bar => bar.className)]).toEqual([className, barNames])
  const actionCells = [...(card(element, 'getActionBar')?.querySelectorAll('td') ?? [])]
  expect(actionCells.map(cell => cell.className || cell.textContent)).toEqual(actions)
})

test('calls the action’s listener before that of the card', () => {
  const calls: string[] = []
  const element = newCard(document.body, {
    type: 'option',
    onActionButtonClick: () => calls.push('action'),
    onClick: () => calls.push('card'),
  })
  const [contentButton, actionButton] = element.querySelectorAll<HTMLElement>('[role="button"]')
  actionButton!.click()
  expect(calls).toEqual(['action', 'card'])
  contentButton!.click()
  expect(calls).toEqual(['action', 'card', 'card'])
  // Screen readers ignore a button inside another one.
  const nestedButton = element.querySelector('[role="button"] [role="button"]')
  expect([actionButton!.ariaLabel, nestedButton]).toEqual(['More', null])
})
