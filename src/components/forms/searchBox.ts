/** A search field with a search icon. Enter or a tap on the icon starts the search. */
import './searchBox.css'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { mergeOptions } from '../../core/options.ts'
import { addClasses, div, factoryFor, type Options } from '../elements.ts'
import { appendUntilAborted } from './appendUntilAborted.ts'
import { newInputText } from './inputText.ts'

export type SearchBoxOptions = Options<{
  styleClass: string
  placeholder: string
  /** Called when the user starts the search. */
  onSubmit(): void
  onKeyUp(): void
}>

const { initState, stateOf, hasState } = componentState<SearchBoxOptions>('searchBox')

export const searchBox = registerComponent(
  'searchBox',
  {
    init(element, newOptions: SearchBoxOptions = {}) {
      const form = element as HTMLFormElement
      const options = mergeOptions(hasState(form) ? stateOf(form) : {}, newOptions)
      const { styleClass, placeholder, onSubmit, onKeyUp } = options
      form.setAttribute('data-role', 'searchForm')
      addClasses(form, styleClass)
      const typedText = form.querySelector<HTMLInputElement>('.searchBox > input')?.value
      initState(form, signal => {
        const submitWithoutLeaving = (event: SubmitEvent) => {
          event.preventDefault()
          onSubmit?.()
        }
        form.addEventListener('keyup', () => onKeyUp?.(), { signal })
        form.addEventListener('submit', submitWithoutLeaving, { signal })
        appendUntilAborted(form, signal, newSearchField(form, placeholder, typedText))
        return options
      })
    },
  },
  { value: form => form.querySelector('input')!.value },
  { runInit: 'always', nullableOptions: ['onSubmit', 'onKeyUp'], destroy: false },
)

export const newSearchBox = factoryFor<SearchBoxOptions>(searchBox, 'form')

/** Creates the search field with its icon. Both have the class `focus` while the field has the focus. */
function newSearchField(form: HTMLFormElement, placeholder?: string, text?: string): HTMLElement {
  const box = div('searchBox')
  const field = newInputText(box, { placeholder, value: text }) as HTMLInputElement
  field.type = 'search'
  field.addEventListener('click', () => field.select())
  // The keyboard doesn't need to reach the icon, because Enter does the same.
  const icon = document.createElement('span')
  icon.addEventListener('click', () => form.requestSubmit())
  box.append(icon)
  const setFocusClass = (hasFocus: boolean) => {
    field.classList.toggle('focus', hasFocus)
    icon.classList.toggle('focus', hasFocus)
  }
  field.addEventListener('focus', () => setFocusClass(true))
  field.addEventListener('blur', () => setFocusClass(false))
  return box
}
