/*
 * Shows radio button groups with a provided value, on one line, and disabled with descriptions,
 * followed by two switches. The groups share one list of button definitions, so a selection in
 * either enabled group prints "floor".
 */
import type { Example } from '../../core/example.ts'
import { newExamplePage } from './examplePage.ts'
import { inputBoolean, newInputBoolean } from './inputBoolean.ts'
import { newInputRadiobuttonGroup } from './inputRadiobuttonGroup.ts'

export default {
  title: 'Radio buttons and switch',
  show(body, { print }) {
    const container = newExamplePage(body)
    // The values run from 1 to 3, because a group ignores a provided 0.
    const floorButtons = ['Basement', 'Ground floor', 'Attic'].map((label, value) => ({
      label,
      value: value + 1,
      onChange: () => print('floor', value + 1),
    }))
    newInputRadiobuttonGroup(container, {
      label: 'Floor',
      name: 'floor',
      buttons: floorButtons,
      // The group calls this once per button. Values are compared as text, so "2" selects "Ground
      // floor", whose value is the number 2.
      value: callback => callback('2'),
    })
    newInputRadiobuttonGroup(container, { label: 'On one line', name: 'line', buttons: floorButtons, inline: true })
    const buttonsWithDescription = floorButtons.map(button => ({
      ...button,
      labelDescription: 'A second line that describes it',
    }))
    newInputRadiobuttonGroup(container, {
      label: 'Described',
      name: 'described',
      buttons: buttonsWithDescription,
      disabled: true,
    })

    const heating = newInputBoolean(container, {
      label: 'Heating',
      falseLabel: 'Off',
      trueLabel: 'On',
      onFocus: () => print('focus'),
      onFocusOut: () => print('focus out'),
    })
    heating.addEventListener('change', () => print('heating', inputBoolean(heating, 'value')))
    newInputBoolean(container, { label: 'Can’t be changed', value: true, readonly: true })
  },
} satisfies Example
