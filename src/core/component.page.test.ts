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

const newElements = (count: number) => Array.from({ length: count }, () => document.createElement('div'))

test('changes act on every element and answer them, questions ask the first', () => {
  const lamps = newElements(2)
  expect(lamp(lamps, 'turn', true)).toEqual(lamps)
  lamp(lamps[1], 'turn', false)
  expect(lamp(lamps, 'isOn')).toBe(true)
  expect([lamp([], 'isOn'), lamp([], 'getColour')]).toEqual([false, null])
  expect(lamp(document.querySelector('.nowhere'), 'turn', true)).toEqual([])
  expect(findComponent('lamp')).toBe(lamp)
})

test('options run init; an unknown method fails by name and changes nothing', () => {
  const [element] = newElements(1)
  lamp(element, { colour: 'red' })
  expect(element!.dataset['colour']).toBe('red')
  for (const method of ['burn', 5, 'toString']) {
    expect(() => (lamp as unknown as (e: unknown, m: unknown) => void)(element, method)).toThrow(
      new RegExp(`lamp.*${method}`),
    )
  }
})

test('null is as good as nothing, in place of the options and of each that has no use for it', () => {
  const given = vi.fn()
  const shelf = registerComponent(
    'shelf',
    { init: (_shelf, ...args: unknown[]) => void given(...args) },
    {},
    { setUp: 'always', takesNull: ['height'] },
  )
  const [element] = newElements(1)
  const node = document.createTextNode('')
  for (const options of [null, { height: null, width: null, depth: 0 }, node]) shelf(element, 'init', options, null)
  expect(given.mock.calls).toEqual([
    [undefined, null],
    [{ height: null, depth: 0 }, null],
    [node, null],
  ])
})

test('an element is set up once, whatever role asks; a component with a flag of its own is apart', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const started: string[] = []
  const page = registerComponent('testPage', { init: () => started.push('page') })
  const search = registerComponent('testSearch', { init: () => started.push('search') }, {}, { setUp: 'onceEach' })
  const [element] = newElements(1)
  page(element)
  lamp(element)
  search(element)
  search(element)
  expect(started).toEqual(['page', 'search'])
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
    setUp: 'always',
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

test('a value answers without an argument and writes with one; null is one, unless it asks', () => {
  const dials = newElements(2)
  expect(dial(dials, 'value', 'up')).toEqual(dials)
  expect([dial(dials[1], 'value'), dial(dials, 'value', undefined), dial([], 'value')]).toEqual(['up', 'up', null])
  dial(dials, 'value', null)
  expect(dial(dials[1], 'value')).toBe('none')
  expect(dial(dials, 'content', null as never)).toBe(4)
  expect(() => dial(dials, 'destroy')).toThrow('dial has no method destroy')
})

test('a life ends with the next set-up and with whatever holds its element, and not by leaving the document', () => {
  const { startLife, startLifeOnce, stateOf } = componentState<{ clicks: number }>('testCounter')
  const begin = (life: AbortSignal) => {
    const state = { clicks: 0 }
    document.addEventListener('click', () => state.clicks++, { signal: life })
    return state
  }
  const [outer, inner] = newElements(2) as unknown as [HTMLElement, HTMLElement]
  expect(() => stateOf(inner)).toThrow('testCounter is not set up')
  outer.append(inner)
  const first = startLife(inner, begin)
  document.body.append(outer)
  outer.remove()
  document.dispatchEvent(new Event('click'))
  const second = startLife(inner, begin)
  expect(startLifeOnce(inner, begin)).toBe(second)
  document.dispatchEvent(new Event('click'))
  lamp(outer, 'destroy')
  document.dispatchEvent(new Event('click'))
  expect([first.clicks, second.clicks]).toEqual([1, 1])
  expect(() => stateOf(inner)).toThrow('testCounter is not set up')
})

test('what was destroyed is set up again if its life has ended, and not built twice if it had none', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { startLife } = componentState<void>('testPump')
  const started: string[] = []
  const pipe = registerComponent('testPipe', { init: () => started.push('pipe') })
  const pump = registerComponent('testPump', { init: element => startLife(element, () => void started.push('pump')) })
  for (const component of [pipe, pump]) {
    const element = newElements(1)
    component(element)
    component(element, 'destroy')
    component(element)
  }
  expect(started).toEqual(['pipe', 'pump', 'pump'])
  warn.mockRestore()
})

test('a set-up that fails leaves nothing behind', () => {
  const { startLife, hasState } = componentState<string>('testCounter')
  const [element] = newElements(1)
  let ended = false
  const begin = (life: AbortSignal) => {
    life.addEventListener('abort', () => {
      ended = true
    })
    throw new Error('Nothing to count')
  }
  expect(() => startLife(element!, begin)).toThrow('Nothing to count')
  expect([hasState(element!), ended]).toEqual([false, true])
})

test("our events are heard from inside the element, the browser's of the same name are not", () => {
  const [outer, inner] = newElements(2) as unknown as [HTMLElement, HTMLElement]
  outer.append(inner)
  const heard: unknown[] = []
  listen(outer, 'testEvent', (event, origin) => heard.push([event.detail.link, origin === inner]))
  listen(outer, 'select', () => heard.push('select'))
  raise(inner, 'testEvent', { link: 'map' })
  inner.dispatchEvent(new Event('select', { bubbles: true }))
  expect(heard).toEqual([['map', true]])
})
