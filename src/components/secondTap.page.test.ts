import { beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { tap, touch } from '../../test/finger.ts'
import { newElementWithRole } from './elements.ts'
import { newButton } from './forms/button.ts'
import { newWeekPicker, weekPicker } from './forms/weekPicker.ts'

let content: HTMLElement
let pressed: string[]

beforeEach(() => {
  document.body.innerHTML = '<div data-role="page"><div data-role="pageContent"></div></div>'
  content = document.querySelector('[data-role="pageContent"]')!
  pressed = []
})

/** Adds a component's button, or what an organisation has made into one itself: its name tells. */
function add(label: string, onClick?: () => void): HTMLElement {
  const [isOwn, tag = 'button'] = /^own (?:<(.+)>)?/.exec(label) ?? []
  const button = isOwn ? document.createElement(tag) : newButton(null, { label })
  if (isOwn) button.textContent = label
  button.ariaLabel = label
  button.style.cssText = 'display: block; width: 20em; height: 20px'
  button.addEventListener('click', () => {
    pressed.push(label)
    onClick?.()
  })
  content.append(button)
  return button
}

function replaceWith(label: string): HTMLElement {
  content.replaceChildren()
  return add(label)
}

test.each([
  ['Open', 'Delete', 1],
  // Built anew with each tap.
  ['+', '+', 2],
  ['Close', 'own Delete', 1],
  ['own Open', 'Delete', 1],
  ['own Next', 'own Finish', 2],
])('of a double tap where "%s" makes way for "%s", %i counts', async (first, second, count) => {
  await tap(
    add(first, () => replaceWith(second)),
    0,
  )
  await tap(content.firstElementChild!, 300)
  expect(pressed).toEqual([first, second].slice(0, count))
})

test('quick taps count on what is drawn anew with each, also within a component', async () => {
  content.setAttribute('data-role', 'paddingBox')
  const draw = () => {
    content.replaceChildren()
    add('own +', draw).title = `${pressed.length} so far`
  }
  draw()
  const picker = newWeekPicker(document.body, { value: new Date(2026, 5, 3) })
  for (let index = 0; index < 4; index++) await tap(content.firstElementChild!, 100 * index)
  for (let index = 0; index < 4; index++) await tap(picker.querySelectorAll('.week')[3]!, 1000 + 100 * index)
  expect([pressed.length, weekPicker(picker, 'getValue')!.date]).toEqual([4, new Date(2026, 5, 29)])
})

test('".." takes each tap up through the lists, however long the next one is', async () => {
  const lists = [['..'], ['..', 'Harbour'], ['..', 'Harbour', 'Old Town']]
  const draw = () => {
    const rows = lists
      .pop()!
      .map(label => Object.assign(newElementWithRole('gridViewItem'), { tabIndex: 0, textContent: label }))
    rows[0]!.addEventListener('click', draw)
    content.replaceChildren(...rows)
  }
  draw()
  for (const time of [0, 200]) await tap(content.firstElementChild!, time)
  expect(content.textContent).toBe('..')
})

test.each([
  ['buttons of its own', 'own ', 'paddingBox'],
  ['our buttons', '', 'paddingBox'],
  ['buttons of its own in our rows', 'own ', 'gridViewItem'],
  ['our buttons in our rows', '', 'gridViewItem'],
  ['links in our rows', 'own <a> ', 'gridViewItem'],
  ['texts that take taps in our rows', 'own <span> ', 'gridViewItem'],
])(
  'where an organisation draws all rows anew, with %s, each "+" counts, and one "Remove"',
  async (_what, own, role) => {
    content.setAttribute('data-role', 'paddingBox')
    let rows = ['Chair', 'Table', 'Lamp']
    const draw = () => {
      content.replaceChildren()
      const list = rows.map(name => {
        const row = newElementWithRole(role)
        row.append(
          add(`${own}+`, draw),
          add(`${own}Remove`, () => remove(name)),
        )
        // As scripts tell by it which row was tapped.
        if (own) for (const button of row.children) button.id = name + button.ariaLabel
        row.append(`${pressed.length}`)
        return row
      })
      content.replaceChildren(...list)
    }
    const remove = (name: string) => {
      rows = rows.filter(it => it !== name)
      draw()
    }
    const tapFirst = (index: number, time: number) => tap(content.firstElementChild!.children[index]!, time)
    draw()
    for (let index = 0; index < 4; index++) await tapFirst(0, 100 * index)
    expect(pressed.length).toBe(4)
    for (const time of [1000, 1200]) await tapFirst(1, time)
    expect(rows).toEqual(['Table', 'Lamp'])
  },
)

test.each([
  ['the next step of a flow, however alike', 'Remind', 'Remind', 1],
  ["an organisation's own step", 'own Save', 'own Edit', 1],
  ["an organisation's own counter", 'own +', 'own +', 2],
])('where a server’s answer has brought %s, %s and %s take %i taps', async (_what, first, second, count) => {
  const draw = (label: string) => {
    const group = newElementWithRole('buttonGroup')
    group.append(add(label))
    content.replaceChildren(group)
  }
  draw(first)
  await tap(content.querySelector('input, button')!, 0)
  draw(second)
  await tap(content.querySelector('input, button')!, 300)
  expect(pressed.length).toBe(count)
})

test('however alike, the next message is not closed with the one that was read', async () => {
  const open = () => {
    content.innerHTML = '<div data-role="popup"></div>'
    content.firstElementChild!.append(add('Ok', open))
  }
  open()
  for (const time of [0, 200]) await tap(content.querySelector('input')!, time)
  expect(pressed).toEqual(['Ok'])
})

test.each<[string, (tapped: HTMLElement) => void]>([
  ['moves away', tapped => content.append(tapped)],
  ['is taken away', tapped => tapped.remove()],
])('where a part of a component %s, the next tap does not hit the one that has moved up', async (_what, change) => {
  content.setAttribute('data-role', 'dataTable')
  const first = add('own first', () => change(first))
  const second = add('own second')
  await tap(first, 0)
  await tap(second, 200)
  expect(pressed).toEqual(['own first'])
})

test('half a second after the last tap that counted, the next one does', async () => {
  await tap(
    add('Open', () => replaceWith('Delete')),
    0,
  )
  for (const time of [150, 400, 600]) await tap(content.firstElementChild!, time)
  expect(pressed).toEqual(['Open', 'Delete'])
})

test('quick taps count on what was there before, and on its neighbours', async () => {
  const [plus, minus] = [add('+'), add('-')]
  for (const [index, element] of [plus, plus, minus, plus].entries()) await tap(element, 100 * index)
  expect(pressed).toEqual(['+', '+', '-', '+'])
})

test('what comes while the finger is down for the second time is not pressed when it is lifted', async () => {
  const button = add('Start')
  await tap(button, 0)
  await touch('touchStart', button, 150)
  await touch('touchEnd', replaceWith('Finish'), 200)
  expect(pressed).toEqual(['Start'])
})

test.each(['auto', 'none'])('a drag is no tap, where the browser leaves it to the page: %s', async touchAction => {
  const [button, aim] = [add('Open'), add('')]
  Object.assign(button.style, { touchAction })
  aim.style.marginTop = '5em'
  await touch('touchStart', button, 0)
  await touch('touchMove', aim, 50)
  await touch('touchEnd', aim, 100)
  await tap(replaceWith('Next'), 200)
  expect(pressed).toEqual(['Next'])
})

test('keys and scripts press what has just come, and a key ends the double tap', async () => {
  await tap(
    add('Open', () => {
      replaceWith('Next').focus()
      document.querySelector('input')!.click()
    }),
    0,
  )
  await userEvent.keyboard('{Enter}')
  await tap(content.firstElementChild!, 300)
  expect(pressed).toEqual(['Open', 'Next', 'Next', 'Next'])
})
