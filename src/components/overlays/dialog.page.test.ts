import { beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { emptyElement } from '../elements.ts'
import '../theme.css'
import { type DialogOptions, dialog } from './dialog.ts'

let heard: string[]

beforeEach(() => {
  document.body.innerHTML = `
    <div id="scroller" style="height: 300px; overflow: auto">
      <div id="card" style="display: none"><input id="note"><div style="height: 900px"></div><button id="former">Send</button></div>
      <div id="rest" style="height: 900px"></div>
    </div><button id="beside">Beside</button>`
  heard = []
})

const byId = (id: string) => document.getElementById(id)!

function setUp(options: Partial<DialogOptions> = {}): HTMLElement {
  const button = byId('former')
  dialog(button, {
    id: 'send',
    parentElementContainer: byId('card'),
    scrollElementContainer: byId('scroller'),
    onClosed: () => heard.push('closed'),
    ...options,
  })
  return button
}

const container = () => document.querySelector<HTMLElement>('[data-role="dialogContainer"]')

test('a dialog takes the place of its part of the page, and gives it back as it was', async () => {
  const contentElement = document.createElement('input')
  contentElement.addEventListener('change', () => heard.push('saved'))
  const showRest = (shown: boolean) => {
    heard.push(`rest: ${shown}`)
    byId('rest').hidden = !shown
  }
  const button = setUp({ contentElement, header: 'Send <it>', onClosed: () => showRest(true) })
  expect([heard, byId('card').checkVisibility(), container()]).toEqual([['rest: true'], true, null])
  button.addEventListener('click', () => container() && showRest(false))

  byId('scroller').scrollTop = 1200
  button.click()
  expect([container()!.id, container()!.previousElementSibling]).toEqual(['send_dialogContainer', byId('card')])
  expect([container()!.querySelector('h3')!.textContent, byId('card').checkVisibility()]).toEqual(['Send <it>', false])
  expect(dialog(button, 'getContainer')).toBe(container())

  await userEvent.type(contentElement, 'Today')
  dialog(button, 'toggleOpen', true)
  dialog(button, 'toggleOpen')
  expect([heard, container()]).toEqual([['rest: true', 'rest: false', 'saved', 'rest: true'], null])
  expect([document.activeElement, byId('scroller').scrollTop]).toEqual([button, 1200])
})

test('it closes when what lives on its button ends', () => {
  setUp()
  byId('send').click()
  emptyElement(byId('card'))
  expect([heard, byId('card').hidden, container()]).toEqual([['closed', 'closed'], false, null])
})

test('Escape closes it alone, once nothing is open over it', async () => {
  const contentElement = document.createElement('div')
  contentElement.innerHTML = '<input><p popover>Choices</p>'
  setUp({ contentElement }).click()
  const leave = (event: KeyboardEvent) => event.key === 'Escape' && heard.push('left the page')
  document.addEventListener('keydown', leave)
  contentElement.querySelector('p')!.showPopover()
  contentElement.querySelector('input')!.focus()
  await userEvent.keyboard('{Escape}')
  expect([container() !== null, contentElement.querySelector(':popover-open')]).toEqual([true, null])
  heard = []
  await userEvent.keyboard('{Escape}')
  document.removeEventListener('keydown', leave)
  expect([container(), heard]).toEqual([null, ['closed']])
})

test('while it is open, the rest of the page answers, and its close button closes it', async () => {
  const button = setUp()
  dialog(button, 'toggleOpen')
  byId('beside').addEventListener('click', () => heard.push('beside'))
  await userEvent.click(byId('beside'))
  expect(container()!.querySelector('h3')!.textContent).toBe('Default header')
  await userEvent.click(container()!.querySelector('.closeButton')!)
  expect([heard, container()]).toEqual([['closed', 'beside', 'closed'], null])
})
