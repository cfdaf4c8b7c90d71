import { afterEach, beforeEach, expect, test } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import '../theme.css'
import { type EventName, listen } from '../../core/events.ts'
import { newMessageBox } from './messageBox.ts'
import { type ModalOptions, modal, newModal, newModalInClosestModal } from './modal.ts'
import { getDefaultModalContainer, modalContainer } from './modalContainer.ts'
import { newPopup, popup } from './popup.ts'

beforeEach(() => {
  document.body.innerHTML = '<main><button id="opener">Open</button><input id="note"></main>'
  byId('opener').focus()
})

afterEach(async () => {
  for (const element of modalContainer(getDefaultModalContainer(), 'getModals') ?? []) modal(element, 'close')
  await page.viewport(412, 800)
})

const byId = (id: string) => document.getElementById(id)!
const boxOf = (element: Element) => element.querySelector<HTMLElement>('.window')!
const headerOf = (element: Element) => element.querySelector<HTMLElement>('.header')!
/** Returns a list that grows with each of these events on the target. */
const recordEvents = (target: EventTarget, ...names: EventName[]) => {
  const events: string[] = []
  for (const name of names) listen(target, name, (_event, origin) => events.push(`${name} ${origin.id}`))
  return events
}

/** Opens a modal, and waits until its opening animation has ended and its position is fixed. */
async function openInFixedPosition(options?: ModalOptions): Promise<HTMLElement> {
  const element = newModal(undefined, { headerLabel: 'Plan', ...options })
  await expect.poll(() => boxOf(element).style.right).toBe('auto')
  return element
}

function drag(handle: Element, x: number, y: number): void {
  const fireMouseEvent = (type: string, clientX: number, clientY: number) =>
    handle.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX, clientY }))
  fireMouseEvent('mousedown', 100, 100)
  fireMouseEvent('mousemove', 100 + x / 2, 100)
  fireMouseEvent('mousemove', 100 + x, 100 + y)
  fireMouseEvent('mouseup', 100 + x, 100 + y)
}

test('a modal that is opened from another one covers it, and closes with it', async () => {
  const outer = newModal(undefined, { id: 'outer', headerLabel: 'Outer' })
  modal(outer, 'content', '<button id="more">More</button>')
  byId('more').focus()
  const inner = newModalInClosestModal(byId('more'), { id: 'inner', headerLabel: 'Inner' })
  expect([boxOf(outer).matches('[inert]'), inner.contains(document.elementFromPoint(200, 400))]).toEqual([true, true])
  await userEvent.keyboard('{Escape}')
  expect([inner.isConnected, document.activeElement]).toEqual([false, byId('more')])

  const second = newModalInClosestModal(byId('more'), { id: 'second' })
  const events = recordEvents(document, 'closing', 'closed', 'modalClosed', 'modalwindowresize')
  modal(outer, 'close')
  window.dispatchEvent(new Event('resize'))
  expect(events).toEqual(['closing outer', 'closed outer', 'modalClosed modalContainer'])
  expect([second.isConnected, getDefaultModalContainer()]).toEqual([false, null])
  expect([document.activeElement, document.querySelector('[inert]')]).toEqual([byId('opener'), null])
})

test('a window that is dragged out of the viewport moves back until 20 pixels of its header are visible', async () => {
  const element = await openInFixedPosition({ width: '300px', height: '200px' })
  const events = recordEvents(element, 'modalwindowresize')
  const header = headerOf(element)
  drag(header, 30, -40)
  expect([boxOf(element).style.left, boxOf(element).style.top]).toEqual(['86px', '260px'])
  drag(header, 900, 900)
  expect(header.getBoundingClientRect()).toMatchObject({ left: 392, top: 780 })
  drag(header, -900, -900)
  expect(header.getBoundingClientRect()).toMatchObject({ right: 20, bottom: 20 })
  expect(events.length).toBe(3)
})

test("a maximised window fills the viewport, can't be dragged, and returns to its previous position", async () => {
  const element = await openInFixedPosition()
  drag(headerOf(element), 15, 20)
  const { cssText } = boxOf(element).style
  modal(element, 'maximize')
  drag(headerOf(element), 50, 50)
  expect(boxOf(element).getBoundingClientRect()).toMatchObject({ x: 0, y: 0, width: 412, height: 800 })
  modal(element, 'toggleMaximize')
  expect([boxOf(element).style.cssText, modal(element, 'isMaximized')]).toEqual([cssText, false])
})

test('when the phone is turned, a window stays fully visible, or fills the screen if it is too large', async () => {
  await page.viewport(800, 412)
  const large = await openInFixedPosition()
  const small = await openInFixedPosition({ width: '300px', height: '200px' })
  await page.viewport(412, 800)
  await expect.poll(() => boxOf(large).getBoundingClientRect()).toMatchObject({ left: 0, width: 412 })
  expect(boxOf(small).getBoundingClientRect()).toMatchObject({ left: 112, width: 300 })
})

test("neither a maximised window nor a dragged one has its buttons under a phone's notch", async () => {
  const setInsets = (insets: object) => cdp().send('Emulation.setSafeAreaInsetsOverride', { insets })
  await setInsets({ top: 50, bottom: 30 })
  try {
    const element = await openInFixedPosition({ width: '300px', height: '200px' })
    drag(headerOf(element), 0, -900)
    expect(headerOf(element).getBoundingClientRect().bottom).toBe(70)
    modal(element, 'maximize')
    expect(boxOf(element).getBoundingClientRect()).toMatchObject({ top: 50, bottom: 770, width: 412 })
    expect(element.getBoundingClientRect()).toMatchObject({ top: 0, bottom: 800 })
  } finally {
    await setInsets({})
  }
})

test("without a header, the buttons follow the content, and the window can't be dragged", () => {
  const element = newModal()
  expect([...boxOf(element).children].map(({ className }) => className)).toEqual([
    'content',
    'closeButton windowButton',
    'maximizeButton windowButton',
    'windowLoadingScreen',
  ])
  const events = recordEvents(element, 'modalwindowresize')
  window.dispatchEvent(new Event('resize'))
  expect(events).toEqual([])
})

test("while a modal is loading, its fields and its close button can't be used", async () => {
  const element = newModal(undefined, { headerLabel: 'Plan' })
  modal(element, 'content', '<input id="inside">')
  byId('inside').focus()
  modal(element, 'loading', true)
  await userEvent.keyboard('{Escape}{Tab}x')
  expect([element.isConnected, (byId('inside') as HTMLInputElement).value]).toEqual([true, ''])
  modal(element, 'loading')
  await userEvent.keyboard('{Escape}')
  expect(element.isConnected).toBe(false)
})

test('Escape also closes a modal that was opened inside an element of the page', async () => {
  const element = newModal(document.querySelector('main'), { headerLabel: 'Plan' })
  await userEvent.keyboard('{Escape}')
  expect(element.isConnected).toBe(false)
})

test("the keyboard skips an organisation's elements behind a modal, but reaches those above it", async () => {
  document.body.insertAdjacentHTML(
    'beforeend',
    `<div id="menuWrapper"><nav style="position: fixed; top: 0"><button id="menu">Menu</button></nav></div>
     <div style="position: fixed; top: 0; z-index: 9999"><button id="day">12</button></div>
     <div id="banner"></div>`,
  )
  byId('banner').attachShadow({ mode: 'open' }).innerHTML =
    '<button style="position: fixed; z-index: 9999">Accept</button>'
  const element = newModal(undefined, { closeButton: false, maximizeButton: false })
  modal(element, 'content', '<input id="first"><input id="last">')
  byId('first').focus()
  const focusedIds = new Set<string>()
  for (const keys of ['{Tab}', '{Shift>}{Tab}{/Shift}']) {
    for (let i = 0; i < 8; i++) {
      await userEvent.keyboard(keys)
      focusedIds.add(document.activeElement!.id)
    }
  }
  expect([...focusedIds].filter(Boolean).sort()).toEqual(['banner', 'day', 'first', 'last'])
})

test("a modal leaves an organisation's elements usable, whenever they are shown", () => {
  document.body.insertAdjacentHTML('beforeend', '<div id="picker"><button>12</button></div>')
  newModal()
  popup(newPopup(), 'close')
  expect(byId('picker').matches('[inert]')).toBe(false)
})

test.each([false, null as never])('a modal has no buttons if their options are %j', disabled => {
  expect(
    newModal(undefined, { closeButton: disabled, maximizeButton: disabled }).querySelector('.windowButton'),
  ).toBeNull()
})

test('a modal that is brought to the front is above the others in its container', () => {
  const first = newModal()
  const second = newModal()
  modal(first, 'bringToFront')
  expect(modalContainer(getDefaultModalContainer(), 'getModals')).toEqual([second, first])
  expect([first.matches('[inert]'), second.matches('[inert]')]).toEqual([false, true])
  first.setAttribute('data-modalreftype', '40')
  second.setAttribute('data-modalreftype', '40')
  second.setAttribute('data-modalrefid', '7')
  expect(modalContainer(getDefaultModalContainer(), 'getRefModals')).toEqual([second])
})

test('each message box shows its title as text, and its message as formatted text', () => {
  newMessageBox(byId('note'), { title: 'Area <1>', value: 'in m<sup>2</sup><img src="x" onerror="alert(1)">' })
  newMessageBox()
  newMessageBox(null, { value: null })
  newMessageBox(null, { value: document.querySelectorAll('#opener') })
  const boxes = modalContainer(getDefaultModalContainer(), 'getModals')!
  expect(boxes.map(box => headerOf(box).textContent)).toEqual(['Area <1>✖', '✖', '✖', '✖'])
  const messages = boxes.map(box => box.querySelector('.messageLabel')!.innerHTML)
  expect(messages).toEqual(['in m<sup>2</sup><img>', '', '', '<button id="opener">Open</button>'])
})
