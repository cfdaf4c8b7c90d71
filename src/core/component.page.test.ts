import { expect, test, vi } from 'vitest'
import { findComponent, flagInitialized, isInitialized, registerComponent } from './component.ts'
import { componentState } from './componentState.ts'
import { listen, raise } from './events.ts'

declare module './events.ts' {
  interface Events {
    testEvent: { link: string }
    select: null
  }
}

const lamp = registerComponent(
  'lamp',
  {
    init(element, options?: { colour?: string }) {
      element.dataset['colour'] = options?.colour ?? 'white'
    },
    turn(element, on: boolean) {
      element.classList.toggle('on', on)
    },
  },
  { isOn: element => element.classList.contains('on'), getColour: element => element.dataset['colour'] },
)

const createElements = (count: number) => Array.from({ length: count }, () => document.createElement('div'))

test('commands run for all elements and return them; queries return the result for the first element', () => {
  const lamps = createElements(2)
  expect(lamp(lamps, 'turn', true)).toEqual(lamps)
  lamp(lamps[1], 'turn', false)
  expect(lamp(lamps, 'isOn')).toBe(true)
  expect([lamp([], 'isOn'), lamp([], 'getColour')]).toEqual([false, null])
  expect(lamp(document.querySelector('.nowhere'), 'turn', true)).toEqual([])
  expect(findComponent('lamp')).toBe(lamp)
})

test('a call with options runs init, and an unknown method throws an error with its name', () => {
  const [element] = createElements(1)
  lamp(element, { colour: 'red' })
  expect(element!.dataset['colour']).toBe('red')
  for (const method of ['burn', 5, 'toString']) {
    expect(() => (lamp as unknown as (e: unknown, m: unknown) => void)(element, method)).toThrow(
      new RegExp(`lamp.*${method}`),
    )
  }
})

test('removes options that are null before it calls `init`, except those in `nullableOptions`', () => {
  const init = vi.fn()
  const shelf = registerComponent(
    'shelf',
    { init: (_shelf, ...args: unknown[]) => void init(...args) },
    {},
    { runInit: 'always', nullableOptions: ['height'] },
  )
  const [element] = createElements(1)
  const node = document.createTextNode('')
  for (const options of [null, { height: null, width: null, depth: 0 }, node]) shelf(element, 'init', options, null)
  expect(init.mock.calls).toEqual([
    [undefined, null],
    [{ height: null, depth: 0 }, null],
    [node, null],
  ])
})

test('an element is set up once for all components, and once for each component with `oncePerComponent`', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const initialised: string[] = []
  const page = registerComponent('testPage', { init: () => initialised.push('page') })
  const search = registerComponent(
    'testSearch',
    { init: () => initialised.push('search') },
    {},
    { runInit: 'oncePerComponent' },
  )
  const [element] = createElements(1)
  page(element)
  lamp(element)
  search(element)
  search(element)
  expect(initialised).toEqual(['page', 'search'])
  expect(warn.mock.calls).toEqual(Array(2).fill(['Skips initializing an initialized object.']))
  expect([isInitialized(element), isInitialized(element, 'other')]).toEqual([true, false])
  flagInitialized(element, 'other')
  expect(isInitialized(element, 'other')).toBe(true)
  warn.mockRestore()
})

const dial = registerComponent(
  'dial',
  {
    init(element) {
      element.textContent = ''
    },
  },
  {},
  {
    runInit: 'always',
    destroy: false,
    values: {
      value: {
        read: element => element.textContent,
        write(element, value: string | null) {
          element.textContent = value ?? 'none'
        },
      },
      content: {
        read: element => element.textContent?.length,
        write(element, text: string) {
          element.append(text)
        },
        nullReads: true,
      },
    },
  },
)

test('a value is read without an argument and written with one; null is written, except with `nullReads`', () => {
  const dials = createElements(2)
  expect(dial(dials, 'value', 'up')).toEqual(dials)
  expect([dial(dials[1], 'value'), dial(dials, 'value', undefined), dial([], 'value')]).toEqual(['up', 'up', null])
  dial(dials, 'value', null)
  expect(dial(dials[1], 'value')).toBe('none')
  expect(dial(dials, 'content', null as never)).toBe(4)
  expect(() => dial(dials, 'destroy')).toThrow('dial has no method destroy')
})

test('a state is deleted when the element is set up again or a parent is destroyed, but not outside the document', () => {
  const { initState, getOrInitState, stateOf } = componentState<{ clicks: number }>('testCounter')
  const countClicks = (signal: AbortSignal) => {
    const state = { clicks: 0 }
    document.addEventListener('click', () => state.clicks++, { signal })
    return state
  }
  const [outer, inner] = createElements(2) as unknown as [HTMLElement, HTMLElement]
  expect(() => stateOf(inner)).toThrow('testCounter is not set up')
  outer.append(inner)
  const first = initState(inner, countClicks)
  document.body.append(outer)
  outer.remove()
  document.dispatchEvent(new Event('click'))
  const second = initState(inner, countClicks)
  expect(getOrInitState(inner, countClicks)).toBe(second)
  document.dispatchEvent(new Event('click'))
  lamp(outer, 'destroy')
  document.dispatchEvent(new Event('click'))
  expect([first.clicks, second.clicks]).toEqual([1, 1])
  expect(() => stateOf(inner)).toThrow('testCounter is not set up')
})

test('a destroyed element can be set up again only if the component had a state for it', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { initState } = componentState<void>('testPump')
  const initialised: string[] = []
  const pipe = registerComponent('testPipe', { init: () => initialised.push('pipe') })
  const pump = registerComponent('testPump', {
    init: element => initState(element, () => void initialised.push('pump')),
  })
  for (const component of [pipe, pump]) {
    const element = createElements(1)
    component(element)
    component(element, 'destroy')
    component(element)
  }
  expect(initialised).toEqual(['pipe', 'pump', 'pump'])
  warn.mockRestore()
})

test('a state is deleted if its creation throws an error', () => {
  const { initState, hasState } = componentState<string>('testCounter')
  const [element] = createElements(1)
  let hasEnded = false
  const failingSetUp = (signal: AbortSignal) => {
    signal.addEventListener('abort', () => {
      hasEnded = true
    })
    throw new Error('Nothing to count')
  }
  expect(() => initState(element!, failingSetUp)).toThrow('Nothing to count')
  expect([hasState(element!), hasEnded]).toEqual([false, true])
})

test('listens for events from inside the element, but not for browser events with the same name', () => {
  const [outer, inner] = createElements(2) as unknown as [HTMLElement, HTMLElement]
  outer.append(inner)
  const events: unknown[] = []
  listen(outer, 'testEvent', (event, origin) => events.push([event.detail.link, origin === inner]))
  listen(outer, 'select', () => events.push('select'))
  raise(inner, 'testEvent', { link: 'map' })
  inner.dispatchEvent(new Event('select', { bubbles: true }))
  expect(events).toEqual([['map', true]])
})
