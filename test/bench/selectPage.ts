/** The page for `select.ts`. Shows and filters 3,000 options in a select, and as plain elements. */
import '../../src/components/theme.css'
import './lists.css'
import { inputSelect, newInputSelect } from '../../src/components/forms/inputSelect.ts'
import { pageContainer } from '../../src/components/frame/pageContainer.ts'
import { popup } from '../../src/components/overlays/popup.ts'
import { timeToPaint } from './frames.ts'

/**
 * Values count from 0 and texts from 1: the value 0 belongs to "Workspace 1", the value 2999 to
 * "Workspace 3000".
 */
const options = Array.from({ length: 3000 }, (_, index) => ({ value: index, outputValue: `Workspace ${index + 1}` }))
const container = document.getElementById('container')!
const plainList = document.getElementById('plain')!

pageContainer(container)
pageContainer(container, 'activatePage', 'first')
const select = newInputSelect(container.querySelector('[data-role="pageContent"]'), { label: 'Workspace', options })

async function measureAppSelect() {
  const open = await timeToPaint(() => select.click())
  // The field is looked up between the two measurements, so the search for it counts in neither.
  const searchField = document.querySelector<HTMLInputElement>('[data-role="popup"] [data-role="inputText"]')!
  const filter = await timeToPaint(() => {
    searchField.value = '9'
    // A value set by a script fires no event, so the `input` event that typing would cause is sent
    // by hand.
    searchField.dispatchEvent(new Event('input'))
  })
  // Closed outside the measurements, so that the click of the next round starts from a closed
  // popup again.
  popup(inputSelect(select, 'getOptionContainer')!.closest('[data-role="popup"]'), 'close')
  return { open, filter }
}

async function measurePlainList() {
  const open = await timeToPaint(showPlainOptions)
  const filter = await timeToPaint(() => {
    // Filters by the same text as the app's select: "Workspace 19" stays, "Workspace 20" is
    // hidden.
    for (const row of plainList.querySelectorAll('div')) row.hidden = !row.textContent.includes('9')
  })
  plainList.hidden = true
  return { open, filter }
}

/**
 * Creates all rows anew in each round, so the measured time includes building them, and no row is
 * still hidden by the filter of the round before.
 */
function showPlainOptions(): void {
  const rows = options.map(({ outputValue }) => {
    const row = document.createElement('div')
    row.append(outputValue)
    return row
  })
  plainList.replaceChildren(...rows)
  plainList.hidden = false
}

const measureSelect = { app: measureAppSelect, plain: measurePlainList }

declare global {
  interface Window {
    measureSelect: typeof measureSelect
  }
}

// Comes last, because `select.ts` takes this property as the sign that the page is ready.
window.measureSelect = measureSelect
