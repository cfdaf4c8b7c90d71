import type { Example } from '../../core/example.ts'
import { newCounterCheck } from './counterCheck.ts'
import { newExamplePage } from './examplePage.ts'
import { newHeader3 } from './header.ts'
import { newSearchBox, searchBox } from './searchBox.ts'
import { newSlider } from './slider.ts'
import { newTimerCheck } from './timerCheck.ts'
import { newWeekPicker, weekPicker } from './weekPicker.ts'

export default {
  title: 'Search, counter, slider, timer and weeks',
  show(body, { print }) {
    const page = newExamplePage(body)
    const search = newSearchBox(page, {
      placeholder: 'Name, room or code',
      onSubmit: () => print('search', searchBox(search, 'value')),
    })

    newHeader3(page, { value: 'Counter: up to 10, at most 12' })
    const counterOptions = { maxValue: 10, absoluteMaxValue: 12, onSubmit: (count: number) => print('counter', count) }
    newCounterCheck(page, { ...counterOptions, value: 9 })
    newCounterCheck(page, {
      ...counterOptions,
      value: callback => setTimeout(callback, 1000, 11),
      outputFormat: '{0} pcs',
    })
    newCounterCheck(page, { value: 3, readonly: true })

    newHeader3(page, { value: 'Slider' })
    const onSubmit = (value: number) => print('slider', value)
    newSlider(page, { label: '{0} °C', value: 21, minValue: 15, maxValue: 25, onSubmit })
    newSlider(page, {
      label: 'Fixed at {0}',
      value: 250,
      maxValue: callback => setTimeout(callback, 1000, 300),
      readonly: true,
    })

    newHeader3(page, { value: 'Timer' })
    newTimerCheck(page, { value: 5_400_000, onSubmit: length => print('timer', length / 60_000, 'minutes') })

    newHeader3(page, { value: 'Week' })
    const weeks = newWeekPicker(page, { onChange: () => print('week', weekPicker(weeks, 'getValue')) })
  },
} satisfies Example
