import { beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { emptyElement } from '../elements.ts'
import '../theme.css'
import { type DialogOptions, dialog } from './dialog.ts'

let events: string[]

beforeEach(() => {
  document.body.innerHTML = `
    <div id="scroller" style="height: 300px; overflow: auto">
      <div id="card" style="display: none"><input id="note"><div style="height: 900px"></div><button id="opener">Send</button></div>
      <div id="rest" style="height: 900px"></div>
    </div><button id="beside">Beside</button>`
  events = []
})

const byId = (id: string) => document.getElementById(id)!

function setUpDialog(options: Partial<DialogOptions> = {}): HTMLElement {
  const button = byId('opener')
  dialog(button, {
    id: 'send',
    parentElementContainer: byId('card'),
    scrollElementContainer: byId('scroller'),
    onClosed: () => events.push('closed'),
    ...options,
  })
  return button
}

const container = () => document.querySelector<HTMLElement>('[data-role="dialogContainer"]')

test('a dialog replaces its part of the page, and restores it when it closes', async () => {
  const contentElement = document.createElement('input')
  contentElement.addEventListener('change', () => events.push('saved'))
  const showRest = (shown: boolean) => {
    events.push(`rest: ${shown}`)
    byId('rest').hidden = !shown
  }
  const button = setUpDialog({ contentElement, header: 'Send <it>', onClosed: () => showRest(true) })
  expect([events, byId('card').checkVisibility(), container()]).toEqual([['rest: true'], true, null])
  button.addEventListener('click', () => container() && showRest(false))

  byId('scroller').scrollTop = 1200
  button.click()
  expect([container()!.id, container()!.previousElementSibling]).toEqual(['send_dialogContainer', byId('card')])
  expect([container()!.querySelector('h3')!.textContent, byId('card').checkVisibility()]).toEqual(['Send <it>', false])
  expect(dialog(button, 'getContainer')).toBe(container())

  await userEvent.type(contentElement, 'Today')
  dialog(button, 'toggleOpen', true)
  dialog(button, 'toggleOpen')
  expect([events, container()]).toEqual([['rest: true', 'rest: false', 'saved', 'rest: true'], null])
  expect([document.activeElement, byId('scroller').scrollTop]).toEqual([button, 1200])
})

test('a dialog closes when its button is removed', () => {
  setUpDialog()
  byId('send').click()
  emptyElement(byId('card'))
  expect([events, byId('card').hidden, container()]).toEqual([['closed', 'closed'], false, null])
})

test('Escape closes first an open popover and then the dialog, and nothing around it', async () => {
  const contentElement = document.createElement('div')
  contentElement.innerHTML = '<input><p popover>Choices</p>'
  setUpDialog({ contentElement }).click()
  const leavePage = (event: KeyboardEvent) => event.key === 'Escape' && events.push('left the page')
  document.addEventListener('keydown', leavePage)
  contentElement.querySelector('p')!.showPopover()
  contentElement.querySelector('input')!.focus()
  await userEvent.keyboard('{Escape}')
  expect([container() !== null, contentElement.querySelector(':popover-open')]).toEqual([true, null])
  events = []
  await userEvent.keyboard('{Escape}')
  document.removeEventListener('keydown', leavePage)
  expect([container(), events]).toEqual([null, ['closed']])
})

test('the rest of the page stays usable while a dialog is open, and its close button closes it', async () => {
  const button = setUpDialog()
  dialog(button, 'toggleOpen')
  byId('beside').addEventListener('click', () => events.push('beside'))
  await userEvent.click(byId('beside'))
  expect(container()!.querySelector('h3')!.textContent).toBe('Default header')
  await userEvent.click(container()!.querySelector('.closeButton')!)
  expect([events, container()]).toEqual([['closed', 'beside', 'closed'], null])
})
