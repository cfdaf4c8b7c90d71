import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import './theme.css'
import { newLoadFailure } from './loadFailure.ts'

test('a double tap on the retry button loads once, and presses nothing in the loaded content', async () => {
  const onContentClick = vi.fn()
  const load = vi.fn(() => {
    document.body.innerHTML = '<button style="width: 100%; height: 10em">Harbour</button>'
    document.querySelector('button')!.onclick = onContentClick
  })
  document.body.replaceChildren(newLoadFailure(load))
  await userEvent.dblClick(document.querySelector('.loadFailure [data-role=input]')!)
  expect([load.mock.calls.length, onContentClick.mock.calls.length]).toEqual([1, 0])
})

test.each([
  [true, 'An error occured'],
  [false, 'No internet connection'],
])('with navigator.onLine = %s, a failure message says "%s"', (isOnline, message) => {
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(isOnline)
  expect(newLoadFailure(() => {}).textContent).toBe(message)
  onLine.mockRestore()
})
