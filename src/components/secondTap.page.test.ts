import { beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { sendTouchEvent, tap } from '../../test/touchScreen.ts'
import { newElementWithRole } from './elements.ts'
import { newButton } from './forms/button.ts'
import { newWeekPicker, weekPicker } from './forms/weekPicker.ts'

let content: HTMLElement
let pressedLabels: string[]

beforeEach(() => {
  document.body.innerHTML = '<div data-role="page"><div data-role="pageContent"></div></div>'
  content = document.querySelector('[data-role="pageContent"]')!
  pressedLabels = []
})

/**
 * Adds a button component to the content. If the label begins with "custom", adds a plain element instead, as
 * organisations' scripts do: a `button`, or another element for a label such as "custom <span> +".
 */
function addButton(label: string, onClick?: () => void): HTMLElement {
  const [isCustom, tagName = 'button'] = /^custom (?:<(.+)>)?/.exec(label) ?? []
  const button = isCustom ? document.createElement(tagName) : newButton(null, { label })
  if (isCustom) button.textContent = label
  button.ariaLabel = label
  button.style.cssText = 'display: block; width: 20em; height: 20px'
  button.addEventListener('click', () => {
    pressedLabels.push(label)
    onClick?.()
  })
  content.append(button)
  return button
}

function replaceContentWithButton(label: string): HTMLElement {
  content.replaceChildren()
  return addButton(label)
}

/** Adds a button and taps it at the time 0. */
const tapNewButton = (label: string, onClick?: () => void) => tap(addButton(label, onClick), 0)

test.each([
  ['Open', 'Delete', 1],
  // The second button is a redrawn version of the first one.
  ['+', '+', 2],
  ['Close', 'custom Delete', 1],
  ['custom Open', 'Delete', 1],
  ['custom Next', 'custom Finish', 2],
])(
  'if the first tap replaces "%s" with "%s", %i of the two taps of a double tap count',
  async (first, second, count) => {
    await tapNewButton(first, () => replaceContentWithButton(second))
    await tap(content.firstElementChild!, 300)
    expect(pressedLabels).toEqual([first, second].slice(0, count))
  },
)

test('counts quick taps on a button that is redrawn with each tap, also within a component', async () => {
  content.setAttribute('data-role', 'paddingBox')
  const redraw = () => {
    content.replaceChildren()
    addButton('custom +', redraw).title = `${pressedLabels.length} so far`
  }
  redraw()
  const picker = newWeekPicker(document.body, { value: new Date(2026, 5, 3) })
  for (let index = 0; index < 4; index++) await tap(content.firstElementChild!, 100 * index)
  for (let index = 0; index < 4; index++) await tap(picker.querySelectorAll('.week')[3]!, 1000 + 100 * index)
  expect([pressedLabels.length, weekPicker(picker, 'getValue')!.date]).toEqual([4, new Date(2026, 5, 29)])
})

test('counts quick taps on "..", however many rows the next list has', async () => {
  const lists = [['..'], ['..', 'Harbour'], ['..', 'Harbour', 'Old Town']]
  const showNextList = () => {
    const rows = lists
      .pop()!
      .map(label => Object.assign(newElementWithRole('gridViewItem'), { tabIndex: 0, textContent: label }))
    rows[0]!.addEventListener('click', showNextList)
    content.replaceChildren(...rows)
  }
  showNextList()
  for (const time of [0, 200]) await tap(content.firstElementChild!, time)
  expect(content.textContent).toBe('..')
})

test.each([
  ['custom buttons', 'custom ', 'paddingBox'],
  ["the framework's buttons", '', 'paddingBox'],
  ["custom buttons in the framework's rows", 'custom ', 'gridViewItem'],
  ["the framework's buttons in its rows", '', 'gridViewItem'],
  ["links in the framework's rows", 'custom <a> ', 'gridViewItem'],
  ["clickable texts in the framework's rows", 'custom <span> ', 'gridViewItem'],
])(
  'if a script redraws all rows with each tap (%s), counts each quick tap on "+", and one of two on "Remove"',
  async (_buttons, labelPrefix, rowRole) => {
    content.setAttribute('data-role', 'paddingBox')
    let names = ['Chair', 'Table', 'Lamp']
    const redrawRows = () => {
      content.replaceChildren()
      const rows = names.map(name => {
        const row = newElementWithRole(rowRole)
        row.append(
          addButton(`${labelPrefix}+`, redrawRows),
          addButton(`${labelPrefix}Remove`, () => remove(name)),
        )
        // Scripts use ids to find out which row was tapped.
        if (labelPrefix) for (const button of row.children) button.id = name + button.ariaLabel
        row.append(`${pressedLabels.length}`)
        return row
      })
      content.replaceChildren(...rows)
    }
    const remove = (removedName: string) => {
      names = names.filter(name => name !== removedName)
      redrawRows()
    }
    const tapInFirstRow = (buttonIndex: number, time: number) =>
      tap(content.firstElementChild!.children[buttonIndex]!, time)
    redrawRows()
    for (let index = 0; index < 4; index++) await tapInFirstRow(0, 100 * index)
    expect(pressedLabels.length).toBe(4)
    for (const time of [1000, 1200]) await tapInFirstRow(1, time)
    expect(names).toEqual(['Table', 'Lamp'])
  },
)

test.each([
  ['the next step of a flow, whose button looks the same', 'Remind', 'Remind', 1],
  ["a script's next step", 'custom Save', 'custom Edit', 1],
  ["a script's redrawn counter", 'custom +', 'custom +', 2],
])("if a server's response brings %s, %s and %s take %i taps", async (_description, first, second, count) => {
  const showStep = (label: string) => {
    const group = newElementWithRole('buttonGroup')
    group.append(addButton(label))
    content.replaceChildren(group)
  }
  showStep(first)
  await tap(content.querySelector('input, button')!, 0)
  showStep(second)
  await tap(content.querySelector('input, button')!, 300)
  expect(pressedLabels.length).toBe(count)
})

test('a double tap closes one message, even if the next one looks the same', async () => {
  const openMessage = () => {
    content.innerHTML = '<div data-role="popup"></div>'
    content.firstElementChild!.append(addButton('Ok', openMessage))
  }
  openMessage()
  for (const time of [0, 200]) await tap(content.querySelector('input')!, time)
  expect(pressedLabels).toEqual(['Ok'])
})

test.each<[string, (tapped: HTMLElement) => void]>([
  ['moves to the end', tapped => content.append(tapped)],
  ['disappears', tapped => tapped.remove()],
])('if the tapped part of a component %s, ignores a tap on the part that has moved up', async (_change, change) => {
  content.setAttribute('data-role', 'dataTable')
  const first = addButton('custom first', () => change(first))
  const second = addButton('custom second')
  await tap(first, 0)
  await tap(second, 200)
  expect(pressedLabels).toEqual(['custom first'])
})

test('counts the next tap half a second after the last one that counted', async () => {
  await tapNewButton('Open', () => replaceContentWithButton('Delete'))
  for (const time of [150, 400, 600]) await tap(content.firstElementChild!, time)
  expect(pressedLabels).toEqual(['Open', 'Delete'])
})

test('counts quick taps on an unchanged button and on its neighbour', async () => {
  const [plus, minus] = [addButton('+'), addButton('-')]
  for (const [index, element] of [plus, plus, minus, plus].entries()) await tap(element, 100 * index)
  expect(pressedLabels).toEqual(['+', '+', '-', '+'])
})

test('ignores a button that appears while the finger is down for the second time', async () => {
  const button = addButton('Start')
  await tap(button, 0)
  await sendTouchEvent('touchStart', button, 150)
  await sendTouchEvent('touchEnd', replaceContentWithButton('Finish'), 200)
  expect(pressedLabels).toEqual(['Start'])
})

test.each(['auto', 'none'])("doesn't take a drag for a first tap (touch-action: %s)", async touchAction => {
  const [button, dragTarget] = [addButton('Open'), addButton('')]
  Object.assign(button.style, { touchAction })
  dragTarget.style.marginTop = '5em'
  await sendTouchEvent('touchStart', button, 0)
  await sendTouchEvent('touchMove', dragTarget, 50)
  await sendTouchEvent('touchEnd', dragTarget, 100)
  await tap(replaceContentWithButton('Next'), 200)
  expect(pressedLabels).toEqual(['Next'])
})

test('keys and scripts can press a new button at once, and a key ends the double tap', async () => {
  await tapNewButton('Open', () => {
    replaceContentWithButton('Next').focus()
    document.querySelector('input')!.click()
  })
  await userEvent.keyboard('{Enter}')
  await tap(content.firstElementChild!, 300)
  expect(pressedLabels).toEqual(['Open', 'Next', 'Next', 'Next'])
})
