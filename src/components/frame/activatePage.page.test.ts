/*
 * Checks how pages are opened and covered while loading, on a small container with two pages and a
 * header button. Each test builds the markup afresh and runs on fake timers, so the 600 ms of a
 * page change can be stepped through exactly. The name of the active page serves as the evidence
 * that a change has happened.
 */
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
  // Lets a page change that is still in progress end. Its flag lives in the module and would
  // otherwise delay the first `activatePageAsync` of the next test.
  vi.runAllTimers()
  vi.useRealTimers()
})

const shownPage = () => pageContainer(document.querySelector('[data-role="pageContainer"]'), 'getActivePageName')

test('loadPageContainer initialises the container between its two callbacks, and header buttons open their page', () => {
  const calls: unknown[] = []
  const buttonIcons = () => document.querySelectorAll('#button > .icon').length
  const cover = document.querySelector('.bodyLoad')!
  loadPageContainer(
    () => calls.push('complete', document.getElementById('button'), cover.checkVisibility()),
    () => calls.push('after load', buttonIcons()),
  )
  // The second callback runs first, before the button has its icon. When the first callback runs,
  // the button can't be found in the document and the cover is already hidden.
  expect(calls).toEqual(['after load', 0, 'complete', null, false])
  activatePage('first')
  document.getElementById('button')!.click()
  expect(shownPage()).toBe('second')
})

test('activatePageAsync waits for the current page change, and is never synchronous', () => {
  loadPageContainer()
  // The mock returns the page shown at the moment of the call, which proves that the page is open
  // before `onComplete` runs.
  const onComplete = vi.fn(shownPage)
  activatePageAsync('first', onComplete)
  expect(shownPage()).toBeNull()
  vi.advanceTimersByTime(0)
  expect(onComplete).toHaveReturnedWith('first')
  activatePageAsync('second')
  // The change to the first page has just begun, so the second one waits the full 600 ms: nothing
  // happens after 599, and the last millisecond opens it.
  vi.advanceTimersByTime(599)
  expect(shownPage()).toBe('first')
  vi.advanceTimersByTime(1)
  expect(shownPage()).toBe('second')
})

test('keeps the classes of an element that becomes a loading animation', () => {
  const element = document.body.appendChild(document.createElement('div'))
  element.className = 'wide'
  loadingAnimation(element, { size: 'small', fillBackground: false })
  expect(element.className).toBe('wide loadingAnimation themeable themeBlue small')
})

test('pageSignalLoading covers the current page once, and removes all loading animations', () => {
  loadPageContainer()
  activatePage('first')
  // This animation lies outside the pages. It must vanish too, since each call removes all
  // animations before it adds its own.
  newLoadingAnimation(document.body)
  const coveredPages = () =>
    [...document.querySelectorAll('.loadingAnimation')].map(animation => animation.parentElement!.dataset['name'])
  pageSignalLoading(true)
  pageSignalLoading(true)
  expect(coveredPages()).toEqual(['first'])
  // 1 is truthy but not `true`, so it removes the cover instead of adding one.
  pageSignalLoading(1 as never)
  expect(coveredPages()).toEqual([])
})
