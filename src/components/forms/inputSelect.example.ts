/*
 * Shows selects with a few options, several selected values, thousands of options and a disabled
 * state. They share a submit handler that prints the selection and accepts it after half a second,
 * like a slow save.
 */
import type { Example } from '../../core/example.ts'
import { newExamplePage } from './examplePage.ts'
import { type InputSelectOptions, inputSelect, newInputSelect } from './inputSelect.ts'

const towns = ['Bergen', 'Fjordvik', 'Nordby (north)', 'R&D', 'Solund', 'Ytrebygd']
const optionsOf = (names: string[]) => names.map((outputValue, index) => ({ value: index + 1, outputValue }))
const rooms = Array.from({ length: 3000 }, (_, index) => `Room ${index + 1}`)

export default {
  title: 'Select',
  show(body, { print }) {
    const form = newExamplePage(body)
    const newSelect = (options: InputSelectOptions) => {
      const select = newInputSelect(form, {
        // The handler runs only when the user submits, so `select` has been assigned by then.
        onSubmitFn(fnAcceptAndClose) {
          print(options.label, 'is saved:', inputSelect(select, 'getSelected'))
          setTimeout(fnAcceptAndClose, 500)
        },
        // Up to framework 1.33, the list of options replaces this element.
        parentElementContainer: form,
        ...options,
      })
    }
    newSelect({ label: 'One of few', options: optionsOf(towns), selectedValue: 2 })
    // The label is markup, shown as such through `forceAppendLabel`, so its "&" has to be escaped.
    const label = 'Several in R&amp;D <span class="requiredClass">*</span>'
    newSelect({ label, forceAppendLabel: true, options: optionsOf(towns), selectedValue: [4, 1], multiSelect: true })
    newSelect({
      label: 'One of 3,000',
      options: optionsOf(rooms),
      // The timer passes 7 to the callback, so "Room 7" is selected after one second.
      selectedValue: callback => setTimeout(callback, 1000, 7),
    })
    newSelect({ label: 'Can’t be changed', options: optionsOf(towns), selectedValue: 3, disabled: true })
  },
} satisfies Example
