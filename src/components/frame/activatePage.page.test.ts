import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../theme.css'
import { activatePage, activatePageAsync, pageSignalLoading } from './activatePage.ts'
import { loadingAnimation, newLoadingAnimation } from './loadingAnimation.ts'
import { loadPageContainer } from './loadPageContainer.ts'
import { pageContainer } from './pageContainer.ts'

beforeEach(() => {
  vi.useFakeTimers()
  document.body.innerHTML = `
    <div class="bodyLoad"></div>
    <div data-role="pageContainer">
      <div data-role="pageHeader" data-name="main"><div id="button" data-role="pageHeaderButton" data-link="second"></div></div>
      <div data-role="page" data-name="first" data-header="main"><div data-role="pageContent"></div></div>
      <div data-role="page" data-name="second"><div data-role="pageContent"></div></div>
    </div>`
})

afterEach(() => {
  vi.runAllTimers()
  vi.useRealTimers()
})

const shown = () => pageContainer(document.querySelector('[data-role="pageContainer"]'), 'getActivePageName')

test('a container is set up between the two callbacks, and a header button leads to its page', () => {
  const order: unknown[] = []
  const startedButtons = () => document.querySelectorAll('#button > .icon').length
  const cover = document.querySelector('.bodyLoad')!
  loadPageContainer(
    () => order.push('complete', document.getElementById('button'), cover.checkVisibility()),
    () => order.push('after load', startedButtons()),
  )
  expect(order).toEqual(['after load', 0, 'complete', null, false])
  activatePage('first')
  document.getElementById('button')!.click()
  expect(shown()).toBe('second')
})

test('an activation waits for the one before it, and never happens within the call', () => {
  loadPageContainer()
  const done = vi.fn(shown)
  activatePageAsync('first', done)
  expect(shown()).toBeNull()
  vi.advanceTimersByTime(0)
  expect(done).toHaveReturnedWith('first')
  activatePageAsync('second')
  vi.advanceTimersByTime(599)
  expect(shown()).toBe('first')
  vi.advanceTimersByTime(1)
  expect(shown()).toBe('second')
})

test('an element that becomes a loading animation keeps its classes', () => {
  const element = document.body.appendChild(document.createElement('div'))
  element.className = 'wide'
  loadingAnimation(element, { size: 'small', fillBackground: false })
  expect(element.className).toBe('wide loadingAnimation themeable themeBlue small')
})

test('the signal covers the shown page once, and ends every loading animation', () => {
  loadPageContainer()
  activatePage('first')
  newLoadingAnimation(document.body)
  const covers = () => [...document.querySelectorAll('.loadingAnimation')].map(it => it.parentElement!.dataset['name'])
  pageSignalLoading(true)
  pageSignalLoading(true)
  expect(covers()).toEqual(['first'])
  pageSignalLoading(1 as never)
  expect(covers()).toEqual([])
})
