import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { disablePopovers } from '../../../test/olderBrowser.ts'
import '../theme.css'
import { listen } from '../../core/events.ts'
import { hooks } from '../../core/hooks.ts'
import { newCounterCheck } from '../forms/counterCheck.ts'
import { pageContainer } from '../frame/pageContainer.ts'
import { modal, newModal, newModalInClosestModal } from './modal.ts'
import { newPopup, popup } from './popup.ts'
import { setBackHandler } from './windows.ts'

let container: HTMLElement

beforeEach(() => {
  document.body.innerHTML = `
    <div data-role="pageContainer">
      <div data-role="pageHeader" data-name="main"><div id="home" data-role="pageHeaderButton" data-icon="home"></div></div>
      <div data-role="page" data-name="map" data-header="main"><div data-role="pageContent">
        <input id="note"><button id="opener">Open</button></div></div>
      <div data-role="page" data-name="search" data-header="main"><div data-role="pageContent"><input id="word"></div></div>
    </div>`
  container = document.body.firstElementChild as HTMLElement
  pageContainer(container)
  show('map')
})

afterEach(() => {
  for (const element of document.querySelectorAll('[data-role="popup"]')) popup(element, 'close')
  hooks.getPageTransition = () => undefined
})

const show = (name: string) => pageContainer(container, 'activatePage', name)
const byId = (id: string) => document.getElementById(id)!
const openPopups = () => [...document.querySelectorAll('[data-role="popup"]')].map(({ id }) => id)
const newButton = (text: string, onClick?: () => void) => {
  const element = document.createElement('button')
  element.textContent = text
  if (onClick) element.addEventListener('click', onClick)
  return element
}
/** Whether the user can tap the element: it is neither inert nor covered. */
const isReachable = (element: Element) => {
  const { x, y, width, height } = element.getBoundingClientRect()
  return !element.closest('[inert]') && element.contains(document.elementFromPoint(x + width / 2, y + height / 2))
}

test('the options decide which parts a popup has', () => {
  const partsOf = (options: Parameters<typeof newPopup>[0]) => {
    const element = newPopup(options)
    const parts = [...element.querySelectorAll('.window, .window *')].map(part => part.className)
    popup(element, 'close')
    return parts
  }
  expect(partsOf({ closeButton: true })).toEqual(['window', 'content'])
  expect(partsOf({ headerLabel: '', type: 'ERROR', enableFooter: true })).toEqual([
    'window hasHeader hasFooter',
    'header error',
    'label',
    'content',
    'footer',
  ])
  expect(
    partsOf({ headerIconUrl: 'data:,', headerStyleClass: 'wide', closeButton: true, type: 'x' as 'INFO' }),
  ).toEqual([
    'window hasHeader',
    'header wide info hasIcon hasCloseButton',
    'icon',
    'closeButton windowButton',
    'content',
  ])
  expect(newPopup({ id: 7, styleClass: 'a b', height: '40%' })).toMatchObject({
    id: 'popup_7',
    className: 'onOpen a b',
  })
})

test('the content is returned if no value is given, and replaced by markup or elements', () => {
  const element = newPopup({ headerLabel: '<b>R&D</b>' })
  expect(element.querySelector('.label')!.textContent).toBe('<b>R&D</b>')
  popup(element, 'content', '<input id="amount"><img src="x" onerror="alert(1)">')
  const content = popup(element, 'content')!
  expect(content.innerHTML).toBe('<input id="amount"><img src="x">')
  popup(element, 'content', [newButton('One'), newButton('Two')])
  popup(element, 'content', content.children)
  expect([popup(element, 'content', null), content.textContent]).toEqual([content, 'OneTwo'])
  popup(element, 'content', '')
  expect([content.innerHTML, popup(element, 'footer')]).toEqual(['', null])
})

test('in large text, the whole title is visible', () => {
  document.documentElement.style.fontSize = '200%'
  const label = newPopup({ headerLabel: 'The comment is empty', closeButton: true }).querySelector('.label')!
  expect(label.scrollWidth).toBeLessThanOrEqual(label.clientWidth)
  expect(label.parentElement!.clientHeight).toBeGreaterThanOrEqual(label.scrollHeight)
  document.documentElement.style.fontSize = ''
})

test('an action button runs its own listener first, and then closes the popup once', () => {
  const events: string[] = []
  listen(container, 'closed', (_event, origin) => events.push(`closed ${origin.id}`))
  const ok = newButton('Ok', () => events.push(`ok, open: ${openPopups()}`))
  const closeButton = newButton('Close', () => popup(byId('popup_list'), 'close'))
  newPopup({ id: 'list', actionButtons: [ok, closeButton] })
  ok.click()
  newPopup({ id: 'list', actionButtons: [ok, closeButton] })
  closeButton.click()
  expect(events).toEqual(['ok, open: popup_list', 'closed popup_list', 'closed popup_list'])
})

test('a double tap presses nothing that its first tap has opened or uncovered', async () => {
  const pressed: string[] = []
  const newLargeButton = (text: string, onClick: () => void) => {
    const element = newButton(text, onClick)
    element.style.cssText = 'position: fixed; inset: 0; width: 100%'
    return element
  }
  const open = () => {
    const close = newButton('Ok', () => popup(element, 'close'))
    const element = newPopup({ height: '100%' })
    popup(element, 'content', [newLargeButton('Delete', () => pressed.push('delete')), close])
    close.style.cssText = 'position: fixed; inset: 30% 30% auto'
  }
  byId('opener').after(newLargeButton('Open', () => pressed.push('open') && open()))
  await userEvent.dblClick(byId('opener').nextElementSibling!)
  expect([pressed, openPopups().length]).toEqual([['open'], 1])
  await userEvent.dblClick(document.querySelector('[data-role="popup"] button + button')!)
  expect([pressed, openPopups()]).toEqual([['open'], []])
  await userEvent.click(byId('opener').nextElementSibling!, { position: { x: 20, y: 20 } })
  expect(pressed).toEqual(['open', 'open'])
})

test('a double tap closes only the upper one of two messages', async () => {
  for (const id of ['lower', 'upper']) newPopup({ id, headerLabel: 'An error occured', closeButton: true })
  await userEvent.dblClick(document.querySelector('#popup_upper .closeButton')!)
  expect(openPopups()).toEqual(['popup_lower'])
})

test("the focus stays in the popup and returns to the opener, and the opener's text is saved", async () => {
  const savedFields: string[] = []
  byId('note').addEventListener('change', () => savedFields.push('note'))
  await userEvent.type(byId('note'), 'lamp')
  const [first, last] = [newButton('First'), newButton('Last')]
  popup(newPopup({ headerLabel: 'Choose', closeButton: true }), 'content', [first, last])
  expect([savedFields, document.activeElement!.className]).toEqual([['note'], 'window hasHeader'])
  expect(isReachable(byId('opener'))).toBe(false)

  const focusedElements = new Set<Element>()
  for (let press = 0; press < 8; press++) {
    await userEvent.keyboard('{Tab}')
    focusedElements.add(document.activeElement!)
  }
  focusedElements.delete(document.body)
  expect([...focusedElements].map(({ textContent }) => textContent)).toEqual(['✖', 'First', 'Last'])
  await userEvent.keyboard('{Escape}')
  expect([openPopups(), document.activeElement, isReachable(byId('opener'))]).toEqual([[], byId('note'), true])
})

test('Escape closes only the topmost popup, and one without a close button only if it has a back handler', async () => {
  newPopup({ id: 'below', headerLabel: 'Below', closeButton: true })
  const element = newPopup({ id: 'above', headerLabel: 'Above' })
  await userEvent.keyboard('{Escape}')
  expect(openPopups()).toEqual(['popup_below', 'popup_above'])
  setBackHandler(element, () => popup(element, 'close'))

  popup(element, 'content', '<div id="menu" popover>Menu</div>')
  byId('menu').showPopover()
  await userEvent.keyboard('{Escape}')
  expect([byId('menu').matches(':popover-open'), openPopups().length]).toEqual([false, 2])
  await userEvent.keyboard('{Escape}')
  expect(openPopups()).toEqual(['popup_below'])
  document.activeElement!.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Escape', isComposing: true, bubbles: true }),
  )
  expect(openPopups()).toEqual(['popup_below'])
  await userEvent.keyboard('{Escape}')
  expect(openPopups()).toEqual([])
})

test('on an iPhone before iOS 17, Escape closes a counter’s buttons before the popup around them', async () => {
  disablePopovers()
  const element = newPopup({ headerLabel: 'Chairs', closeButton: true })
  await userEvent.click(newCounterCheck(popup(element, 'content'), { value: 1 }))
  await userEvent.keyboard('{Escape}')
  expect([document.querySelector('.counterCheckModal'), openPopups().length]).toEqual([null, 1])
  await userEvent.keyboard('{Escape}')
  expect(openPopups()).toEqual([])
})

test("an organisation's menu beside the pages and its date picker for a field in a popup stay usable", async () => {
  const addButtonToBody = (text: string) => {
    const element = document.body.appendChild(document.createElement('div'))
    element.style.cssText = 'position: fixed; bottom: 0; z-index: 9999'
    return element.appendChild(newButton(text, () => pressedButtons.push(text)))
  }
  const pressedButtons: string[] = []
  const menu = addButtonToBody('Menu')
  const element = newPopup({ headerLabel: 'Report', closeButton: true })
  menu.parentElement!.hidden = true
  const day = addButtonToBody('12')
  await userEvent.click(day)
  await userEvent.keyboard('{Escape}')
  day.parentElement!.remove()
  menu.parentElement!.hidden = false
  await userEvent.click(menu)
  expect([pressedButtons, element.isConnected, isReachable(byId('note'))]).toEqual([['12', 'Menu'], true, false])
})

test.each([
  ['the popup', (element: Element) => element.remove()],
  ['its page', (element: Element) => element.parentElement!.remove()],
])(
  'the rest of the page is usable again when a script removes %s without closing the popup',
  async (_description, remove) => {
    const onWorkEnded = vi.fn()
    document.addEventListener('workEnded', onWorkEnded, { once: true })
    const element = newPopup()
    const header = document.querySelector('[data-role="pageHeader"]')!
    expect(isReachable(header)).toBe(false)
    remove(element)
    await expect.poll(() => document.querySelector('[inert]')).toBe(null)
    expect(onWorkEnded).toHaveBeenCalledOnce()
  },
)

test('the rest of the page is usable while a script hides the popup by its style', async () => {
  const element = newPopup()
  const isPageUsable = () => document.querySelector('[inert]') === null
  for (const display of ['none', 'block', 'none']) {
    element.style.display = display
    await expect.poll(isPageUsable).toBe(display === 'none')
  }
})

test('a popup covers nothing while another page is shown, and is as before when the user returns to its page', () => {
  const element = newPopup({ headerLabel: 'Report' })
  popup(element, 'content', '<input id="report">')
  expect(isReachable(byId('home'))).toBe(false)
  show('search')
  expect([isReachable(byId('home')), isReachable(byId('word'))]).toEqual([true, true])
  show('map')
  expect([isReachable(byId('home')), isReachable(byId('report'))]).toEqual([false, true])

  popup(element, 'hide')
  expect([isReachable(byId('home')), isReachable(byId('note'))]).toEqual([true, true])
  popup(element, 'show')
  expect(isReachable(byId('note'))).toBe(false)
})

test("a popup that opens while a modal is open is above the modal's window, and closes with the modal", async () => {
  const outer = newModal(undefined, { headerLabel: 'Outer' })
  const inner = newModalInClosestModal(outer.querySelector('.content'), { headerLabel: 'Inner' })
  modal(inner, 'content', '<input id="inside">')
  const element = newPopup({ headerLabel: 'Choose', closeButton: true })
  popup(element, 'content', [newButton('First')])
  expect([isReachable(element.querySelector('button')!), isReachable(byId('inside'))]).toEqual([true, false])
  await userEvent.keyboard('{Escape}')
  expect(element.isConnected).toBe(false)
  // The modal's opening animation may still run.
  await expect.poll(() => isReachable(byId('inside'))).toBe(true)
  newPopup()
  // A popup that is opened while the modal closes stays open.
  listen(inner, 'closing', () => newPopup({ id: 'failure' }))
  modal(inner, 'close')
  expect([openPopups(), byId('popup_failure').parentElement]).toEqual([['popup_failure'], outer])
  modal(outer, 'close')
  expect([openPopups(), isReachable(byId('note'))]).toEqual([[], true])
})

test('an error message stays open when the modal closes in which it was shown', () => {
  const progress = newModal(undefined, { headerLabel: 'Saving' })
  const element = newPopup({ type: 'ERROR', closeButton: true, headerLabel: 'Not saved' })
  modal(progress, 'close')
  expect([isReachable(element.querySelector('.closeButton')!), isReachable(byId('note'))]).toEqual([true, false])
  popup(element, 'close')
  expect(isReachable(byId('note'))).toBe(true)
})

test('a focused field stays visible when a phone shows its keyboard over the page', () => {
  const element = newPopup({ headerLabel: 'Report' })
  popup(element, 'content', '<div style="height: 400px"></div><input id="report">')
  byId('report').focus()
  const keyboard = vi.spyOn(visualViewport!, 'height', 'get').mockReturnValue(300)
  visualViewport!.dispatchEvent(new Event('resize'))
  expect(isReachable(byId('report'))).toBe(true)
  keyboard.mockRestore()
  visualViewport!.dispatchEvent(new Event('resize'))
})

test('during a page change, a popup opens on the new page', () => {
  hooks.getPageTransition = () => 'fade'
  show('search')
  const element = newPopup()
  expect([element.parentElement!.dataset['name'], openPopups().length]).toEqual(['search', 1])
})

test('without a page, a popup is not shown, and the console reports it', () => {
  const consoleError = vi.spyOn(console, 'error').mockImplementation(() => {})
  container.remove()
  expect(newPopup().isConnected).toBe(false)
  expect(consoleError.mock.calls).toEqual([[expect.stringContaining('pageContainer')]])
  consoleError.mockRestore()
})

test('if a popup opens another one and closes, that one returns the focus to the opener of the first', () => {
  byId('opener').focus()
  const ok = newButton('Ok', () => newPopup({ id: 'failure', headerLabel: 'Failed', closeButton: true }))
  newPopup({ id: 'first', actionButtons: ok })
  ok.focus()
  ok.click()
  expect(openPopups()).toEqual(['popup_failure'])
  popup(byId('popup_failure'), 'close')
  expect(document.activeElement).toBe(byId('opener'))
})
