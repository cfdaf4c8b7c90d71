import { beforeEach, expect, test } from 'vitest'
import { listen } from '../core/events.ts'
import { actionButton } from './actionButton.ts'
import { infoBox } from './infoBox.ts'

let container: HTMLElement
let heard: string[]
const button = (name: string) => container.querySelector<HTMLElement>(`[data-name=${name}]`)!

beforeEach(() => {
  document.body.innerHTML = `<div>
    <div data-name="fill" data-group="panels" data-activatable="true"></div>
    <div data-name="key" data-group="panels" data-activatable="true"></div>
    <div data-name="type" data-activatable="true"></div>
    <div data-name="all" data-label="Select all"></div>
  </div>`
  container = document.body.firstElementChild as HTMLElement
  actionButton(container.children)
  heard = []
  // What a listener reads from the button is part of what it hears.
  listen(container, 'actionButtonActivated', ({ detail }, it) => heard.push(`${detail.buttonName} ${it.className}`))
  listen(container, 'actionButtonDeactivated', ({ detail }, it) => heard.push(`${detail.buttonName} ${it.className}`))
})

test('toggles of one group take turns, and only the new one tells of it', () => {
  button('type').click()
  button('fill').click()
  button('key').click()
  button('key').click()
  expect(heard).toEqual([
    'type actionButton active',
    'fill actionButton active',
    'key actionButton active',
    'key actionButton',
  ])
  for (const active of ['.active', '[aria-pressed=true]']) expect(container.querySelectorAll(active)).toHaveLength(1)
})

test('only a deactivation is told when nothing has changed', () => {
  actionButton(button('fill'), 'activate')
  actionButton(button('fill'), 'activate')
  actionButton(button('key'), 'deactivate')
  actionButton(button('fill'), 'deactivate', true)
  button('all').click()
  expect(heard).toEqual(['fill actionButton active', 'key actionButton'])
})

test("an info box's parent carries its state, and hears of every call", () => {
  const box = document.createElement('div')
  infoBox(box)
  infoBox(box, 'open')
  expect(infoBox(box, 'isOpen')).toBe(false)

  container.append(box)
  listen(container, 'infoBoxOpened', () => heard.push(`opened ${container.className}`))
  listen(container, 'infoBoxClosed', () => heard.push(`closed ${container.className}`))
  for (const method of ['open', 'open', 'toggleOpen', 'close'] as const) infoBox(box, method)
  expect(heard).toEqual(['opened infoBoxOpen', 'opened infoBoxOpen', 'closed ', 'closed '])
})
