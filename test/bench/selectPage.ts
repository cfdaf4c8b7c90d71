/** What `select.ts` measures, inside the page: a select's 3,000 options, and as many plain elements. */
import '../../src/components/theme.css'
import './lists.css'
import { inputSelect, newInputSelect } from '../../src/components/forms/inputSelect.ts'
import { pageContainer } from '../../src/components/frame/pageContainer.ts'
import { popup } from '../../src/components/overlays/popup.ts'
import { timeToScreen } from './timeToScreen.ts'

const options = Array.from({ length: 3000 }, (_, index) => ({ value: index, outputValue: `Workspace ${index + 1}` }))
const container = document.getElementById('container')!
const plainList = document.getElementById('plain')!

pageContainer(container)
pageContainer(container, 'activatePage', 'first')
const select = newInputSelect(container.querySelector('[data-role="pageContent"]'), { label: 'Workspace', options })

export interface SelectTimes {
  open: number
  filter: number
}

async function ours(): Promise<SelectTimes> {
  const open = await timeToScreen(() => select.click())
  const search = document.querySelector<HTMLInputElement>('[data-role="popup"] [data-role="inputText"]')!
  const filter = await timeToScreen(() => {
    search.value = '9'
    search.dispatchEvent(new Event('input'))
  })
  popup(inputSelect(select, 'getOptionContainer')!.closest('[data-role="popup"]'), 'close')
  return { open, filter }
}

async function plain(): Promise<SelectTimes> {
  const rows = () => [...plainList.children] as HTMLElement[]
  const open = await timeToScreen(() => {
    const elements = options.map(({ outputValue }) => {
      const row = document.createElement('div')
      row.append(outputValue)
      return row
    })
    plainList.replaceChildren(...elements)
    plainList.hidden = false
  })
  const filter = await timeToScreen(() => {
    for (const row of rows()) row.hidden = !row.textContent.includes('9')
  })
  plainList.hidden = true
  return { open, filter }
}

declare global {
  interface Window {
    measureSelect: { ours(): Promise<SelectTimes>; plain(): Promise<SelectTimes> }
  }
}

window.measureSelect = { ours, plain }
