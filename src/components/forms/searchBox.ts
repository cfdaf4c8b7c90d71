/** A field for what the user looks for, with a mark beside it that starts the search. */
import './searchBox.css'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { mergeOptions } from '../../core/options.ts'
import { addClasses, div, factoryFor, type Options } from '../elements.ts'
import { appendUntilLifeEnds } from './appendUntilLifeEnds.ts'
import { newInputText } from './inputText.ts'

export type SearchBoxOptions = Options<{
  styleClass: string
  placeholder: string
  onSubmit(): void
  /** A key was released, whichever. */
  onKeyUp(): void
}>

const { startLife, stateOf, hasState } = componentState<SearchBoxOptions>('searchBox')

export const searchBox = registerComponent(
  'searchBox',
  {
    init(element, given: SearchBoxOptions = {}) {
      const form = element as HTMLFormElement
      const options = mergeOptions(hasState(form) ? stateOf(form) : {}, given)
      const { styleClass, placeholder, onSubmit, onKeyUp } = options
      form.setAttribute('data-role', 'searchForm')
      addClasses(form, styleClass)
      const typed = form.querySelector<HTMLInputElement>('.searchBox > input')?.value
      startLife(form, life => {
        const box = div('searchBox')
        const field = newInputText(box, { placeholder, value: typed }) as HTMLInputElement
        field.type = 'search'
        field.addEventListener('click', () => field.select())
        const mark = document.createElement('span')
        // The keyboard has Enter for it.
        mark.addEventListener('click', () => form.requestSubmit())
        box.append(mark)
        for (const [event, hasFocus] of [
          ['focus', true],
          ['blur', false],
        ] as const) {
          field.addEventListener(event, () => {
            for (const part of box.children) part.classList.toggle('focus', hasFocus)
          })
        }
        form.addEventListener('keyup', () => onKeyUp?.(), { signal: life })
        form.addEventListener(
          'submit',
          event => {
            event.preventDefault()
            onSubmit?.()
          },
          { signal: life },
        )
        appendUntilLifeEnds(form, life, box)
        return options
      })
    },
  },
  { value: form => form.querySelector('input')!.value },
  { setUp: 'always', takesNull: ['onSubmit', 'onKeyUp'], destroy: false },
)

export const newSearchBox = factoryFor<SearchBoxOptions>(searchBox, 'form')
