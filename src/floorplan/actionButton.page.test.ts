import { beforeEach, expect, test } from 'vitest'
import { listen } from '../core/events.ts'
import { actionButton } from './actionButton.ts'
import { infoBox } from './infoBox.ts'

let container: HTMLElement
/** The events so far, with the name and the classes that the button had when its listeners ran. */
let raisedEvents: string[]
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
  raisedEvents = []
  for (const eventName of ['actionButtonActivated', 'actionButtonDeactivated'] as const) {
    listen(container, eventName, ({ detail }, target) => {
      raisedEvents.push(`${detail.buttonName} ${target.className}`)
    })
  }
})

test('keeps only one toggle of a group active, and raises an event only for the new one', () => {
  button('type').click()
  button('fill').click()
  button('key').click()
  button('key').click()
  expect(raisedEvents).toEqual([
    'type actionButton active',
    'fill actionButton active',
    'key actionButton active',
    'key actionButton',
  ])
  for (const selector of ['.active', '[aria-pressed=true]']) {
    expect(container.querySelectorAll(selector)).toHaveLength(1)
  }
})

test('raises an event for each deactivation, but not for an activation that changes nothing', () => {
  actionButton(button('fill'), 'activate')
  actionButton(button('fill'), 'activate')
  actionButton(button('key'), 'deactivate')
  actionButton(button('fill'), 'deactivate', true)
  button('all').click()
  expect(raisedEvents).toEqual(['fill actionButton active', 'key actionButton'])
})

test("an info box marks its parent as open, and raises an event on it for each call of 'open' and 'close'", () => {
  const box = document.createElement('div')
  infoBox(box)
  infoBox(box, 'open')
  expect(infoBox(box, 'isOpen')).toBe(false)

  container.append(box)
  listen(container, 'infoBoxOpened', () => raisedEvents.push(`opened ${container.className}`))
  listen(container, 'infoBoxClosed', () => raisedEvents.push(`closed ${container.className}`))
  for (const method of ['open', 'open', 'toggleOpen', 'close'] as const) infoBox(box, method)
  expect(raisedEvents).toEqual(['opened infoBoxOpen', 'opened infoBoxOpen', 'closed ', 'closed '])
})
