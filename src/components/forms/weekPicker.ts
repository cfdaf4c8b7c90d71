/** A week, chosen from a row of five with the chosen one in the middle. */
import './weekPicker.css'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { framework } from '../../core/framework.ts'
import { locale } from '../../core/locale.ts'
import { mergeOptions } from '../../core/options.ts'
import { generateElementId } from '../../core/siblings.ts'
import { getWeekNumberOfDate } from '../../core/weeks.ts'
import { div, factoryFor, type Options } from '../elements.ts'
import { makePressable } from '../pressable.ts'
import { appendUntilLifeEnds } from './appendUntilLifeEnds.ts'

export type WeekPickerOptions = Options<{
  id: string
  /** A date in the chosen week: today without one. Follows what the user chooses. */
  value: Date
  /** The user has chosen another week. */
  onChange(): void
}>

export interface WeekPickerValue {
  weekNumber: number
  /** The week's Monday. */
  date: Date
}

interface Picker {
  options: WeekPickerOptions
  monthLabel: HTMLElement
  container: HTMLElement
  /** By the entries of the row. */
  mondays: Map<Element, Date>
}

const { startLife, stateOf, hasState } = componentState<Picker>('weekPicker')

function mondayOf(date: Date, weeksLater: number): Date {
  const weekday = date.getDay() || 7
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + 1 - weekday + 7 * weeksLater)
}

/** Before framework 2.1 the present week has no mark of its own, and the chosen one none beside that it is chosen. */
function marksOf(monday: Date, isChosen: boolean): string {
  const now = new Date()
  const knowsCurrent = framework.atLeast('2.1')
  if (isChosen && !knowsCurrent) return 'selected'
  const isCurrent = String(getWeekNumberOfDate(monday)) === String(getWeekNumberOfDate(now))
  const past = monday < now && (knowsCurrent || !isCurrent) ? 'pastWeek' : 'futureWeek'
  const mark = isCurrent && knowsCurrent ? 'currentWeek' : past
  return isChosen ? `selected ${mark}` : mark
}

function setMonthLabel(element: HTMLElement, date: Date): void {
  const month = locale.msgMobileCommon.monthsArray[date.getMonth()]
  stateOf(element).monthLabel.textContent = `${month} ${date.getFullYear()}`
}

function populateWeeks(element: HTMLElement, date: Date): void {
  const { options, container, mondays } = stateOf(element)
  options.value = date
  for (const offset of [-2, -1, 0, 1, 2]) {
    const monday = mondayOf(date, offset)
    const [label, number] = [document.createElement('span'), document.createElement('span')]
    label.className = 'weekLabel'
    label.textContent = locale.msgMobileCommon.weekPicker.week
    number.className = 'weekNumber'
    number.textContent = String(getWeekNumberOfDate(monday)[1])
    const week = div(`week ${marksOf(monday, offset === 0)}`, label, document.createElement('br'), number)
    makePressable(week)
    week.setAttribute('aria-pressed', String(offset === 0))
    mondays.set(week, monday)
    container.append(week)
  }
  setMonthLabel(element, date)
}

function setValue(element: HTMLElement, date: Date): void {
  const { container, mondays } = stateOf(element)
  mondays.clear()
  container.replaceChildren()
  populateWeeks(element, date)
}

const chosenIn = (element: HTMLElement) => element.querySelector<HTMLElement>('.week.selected')!

export const weekPicker = registerComponent(
  'weekPicker',
  {
    init(element, given: WeekPickerOptions = {}) {
      const options = mergeOptions(hasState(element) ? stateOf(element).options : {}, given)
      const { id, value = new Date() } = options
      element.id = id || element.id || `weekPicker_${generateElementId()}`
      element.setAttribute('data-role', 'weekPicker')
      startLife(element, life => {
        const [monthLabel, container] = [div('monthLabel'), div('weekContainer')]
        appendUntilLifeEnds(element, life, monthLabel, container)
        container.addEventListener('click', event => {
          event.preventDefault()
          const monday = stateOf(element).mondays.get((event.target as Element).closest('.week')!)
          if (!monday || monday.getTime() === stateOf(element).mondays.get(chosenIn(element))!.getTime()) return
          setValue(element, monday)
          chosenIn(element).focus({ preventScroll: true })
          options.onChange?.()
        })
        return { options, monthLabel, container, mondays: new Map() }
      })
      populateWeeks(element, value)
    },
    populateWeeks,
    setMonthLabel,
    /** Chooses the date's week, and tells nobody. */
    setValue,
    refresh: element => setValue(element, new Date()),
  },
  {
    getValue(element): WeekPickerValue {
      const date = stateOf(element).mondays.get(chosenIn(element))!
      return { weekNumber: getWeekNumberOfDate(date)[1], date }
    },
  },
  { setUp: 'always', takesNull: ['onChange'], destroy: false },
)

export const newWeekPicker = factoryFor<WeekPickerOptions>(weekPicker)
