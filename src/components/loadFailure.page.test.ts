import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import './theme.css'
import { newLoadFailure } from './loadFailure.ts'

test('a double tap on a failure asks again, and chooses nothing of what has come in its place', async () => {
  const choose = vi.fn()
  const load = vi.fn(() => {
    document.body.innerHTML = '<button style="width: 100%; height: 10em">Harbour</button>'
    document.querySelector('button')!.onclick = choose
  })
  document.body.replaceChildren(newLoadFailure(load))
  await userEvent.dblClick(document.querySelector('.loadFailure [data-role=input]')!)
  expect([load.mock.calls.length, choose.mock.calls.length]).toEqual([1, 0])
})
