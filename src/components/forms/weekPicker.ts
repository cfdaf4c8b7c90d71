/** Lets the user select a week. The component shows five weeks, with the selected week in the middle. */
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
import { appendUntilAborted } from './appendUntilAborted.ts'

export type WeekPickerOptions = Options<{
  id: string
  /** A date in the selected week: by default, today. This option is updated when another week is selected. */
  value: Date
  /** Called when the user has selected another week. */
  onChange(): void
}>

export interface WeekPickerValue {
  weekNumber: number
  /** The Monday of the selected week. */
  date: Date
}

/**
 * The state that init creates anew on each run. `options` is changed in place when another week is
 * selected, and the next init merges new options into it.
 */
interface WeekPicker {
  options: WeekPickerOptions
  monthLabel: HTMLElement
  weekContainer: HTMLElement
  /** The Monday of each visible week, by the element that shows the week. */
  mondays: Map<Element, Date>
}

const { initState, stateOf, hasState } = componentState<WeekPicker>('weekPicker')

/** Returns the Monday of the week that contains the date, or of the week that is `weeksLater` weeks after that. */
function mondayOf(date: Date, weeksLater = 0): Date {
  // `getDay` returns 0 for Sunday, which has to count as day 7, or a Sunday would fall into the
  // following week. For Sunday 12 January 2025 the day becomes 12 + 1 - 7 = 6, the Monday before
  // it.
  const weekday = date.getDay() || 7
  // The constructor carries days outside the month over: Thursday 2 January 2025 gives 2 + 1 - 4 =
  // -1, which is 30 December 2024. The result is local midnight, so two dates of the same week
  // yield equal times, and counting in calendar days stays right across clock changes.
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + 1 - weekday + 7 * weeksLater)
}

const marksCurrentWeek = () => framework.atLeast('2.1')

function weekClasses(monday: Date, isSelected: boolean): string {
  // From 2.1 on, the selected week also gets its time class. Before that, `selected` stands alone.
  if (!isSelected) return timeClass(monday)
  return marksCurrentWeek() ? `selected ${timeClass(monday)}` : 'selected'
}

function timeClass(monday: Date): string {
  const now = new Date()
  // Two `Date` objects are never equal by identity, so their times are compared.
  const isCurrentWeek = monday.getTime() === mondayOf(now).getTime()
  if (isCurrentWeek) return marksCurrentWeek() ? 'currentWeek' : 'futureWeek'
  // The current week has been handled above, so a Monday before now belongs to an earlier week.
  return monday < now ? 'pastWeek' : 'futureWeek'
}

function setMonthLabel(element: HTMLElement, date: Date): void {
  // The month is that of the given date, not of its Monday: 2 March 2025 shows March, although its
  // week starts on 24 February.
  const month = locale.msgMobileCommon.monthsArray[date.getMonth()]
  stateOf(element).monthLabel.textContent = `${month} ${date.getFullYear()}`
}

/**
 * Appends five entries and removes none, so the container must be empty: init has just built it,
 * and `setValue` clears it first.
 */
function populateWeeks(element: HTMLElement, date: Date): void {
  const { options, weekContainer, mondays } = stateOf(element)
  // Storing the date here lets a later init without a `value` keep the selection.
  options.value = date
  for (const weeksLater of [-2, -1, 0, 1, 2]) {
    const monday = mondayOf(date, weeksLater)
    const entry = newWeekEntry(monday, weeksLater === 0)
    mondays.set(entry, monday)
    weekContainer.append(entry)
  }
  setMonthLabel(element, date)
}

function newWeekEntry(monday: Date, isSelected: boolean): HTMLElement {
  const label = document.createElement('span')
  label.className = 'weekLabel'
  label.textContent = locale.msgMobileCommon.weekPicker.week
  const number = document.createElement('span')
  number.className = 'weekNumber'
  number.textContent = String(weekNumberOf(monday))
  const entry = div(`week ${weekClasses(monday, isSelected)}`, label, document.createElement('br'), number)
  makePressable(entry)
  entry.setAttribute('aria-pressed', String(isSelected))
  return entry
}

function weekNumberOf(date: Date): number {
  const [, weekNumber] = getWeekNumberOfDate(date)
  return weekNumber
}

/** Selects the week of the date, without calling `onChange`. */
function setValue(element: HTMLElement, date: Date): void {
  const { weekContainer, mondays } = stateOf(element)
  // The map must be emptied together with the container, or it would hold on to entries that have
  // left the page.
  mondays.clear()
  weekContainer.replaceChildren()
  populateWeeks(element, date)
}

const selectedEntry = (element: HTMLElement) => element.querySelector<HTMLElement>('.week.selected')!
/**
 * Relies on `populateWeeks` giving the class `selected` to exactly one entry, the one with offset
 * 0.
 */
const selectedMonday = (element: HTMLElement) => stateOf(element).mondays.get(selectedEntry(element))!

function selectClickedWeek(element: HTMLElement, event: MouseEvent): void {
  event.preventDefault()
  const { options, mondays } = stateOf(element)
  // One listener on the container serves all entries. The target may be the label or the number
  // inside an entry, so the search goes upwards. A click between entries finds no week and is
  // ignored below.
  const clickedEntry = (event.target as Element).closest('.week')
  const clickedMonday = clickedEntry && mondays.get(clickedEntry)
  if (!clickedMonday || clickedMonday.getTime() === selectedMonday(element).getTime()) return
  setValue(element, clickedMonday)
  // `setValue` has replaced every entry, including the clicked one, so the focus would be lost. It
  // moves to the new entry in the middle, without scrolling the page.
  selectedEntry(element).focus({ preventScroll: true })
  // Called last, so that `getValue` already returns the new week inside the callback.
  options.onChange?.()
}

export const weekPicker = registerComponent(
  'weekPicker',
  {
    init(element, newOptions: WeekPickerOptions = {}) {
      const options = mergeOptions(hasState(element) ? stateOf(element).options : {}, newOptions)
      const { id, value = new Date() } = options
      // An `id` from the options wins over the element's own one, and an id is generated only if
      // both are missing.
      element.id = id || element.id || `weekPicker_${generateElementId()}`
      element.setAttribute('data-role', 'weekPicker')
      initState(element, signal => {
        const monthLabel = div('monthLabel')
        const weekContainer = div('weekContainer')
        appendUntilAborted(element, signal, monthLabel, weekContainer)
        weekContainer.addEventListener('click', event => selectClickedWeek(element, event))
        return { options, monthLabel, weekContainer, mondays: new Map() }
      })
      // Has to follow `initState`, because it reads the container and the map from the state.
      populateWeeks(element, value)
    },
    populateWeeks,
    setMonthLabel,
    setValue,
    /** Selects the current week. */
    refresh: element => setValue(element, new Date()),
  },
  {
    getValue(element): WeekPickerValue {
      // The date comes from the selected entry, so it is the Monday even if the option `value` is
      // another day of that week.
      const date = selectedMonday(element)
      return { weekNumber: weekNumberOf(date), date }
    },
  },
  { runInit: 'always', nullableOptions: ['onChange'], destroy: false },
)

export const newWeekPicker = factoryFor<WeekPickerOptions>(weekPicker)
