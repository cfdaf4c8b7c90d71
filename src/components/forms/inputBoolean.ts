/**
 * A switch with a label on each side. Until a value is set, neither side is selected, and `value` returns false.
 */
import './inputBoolean.css'
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { raise } from '../../core/events.ts'
import { mergeOptions } from '../../core/options.ts'
import { addClasses, div, factoryFor, type Options } from '../elements.ts'
import { makePressable } from '../pressable.ts'
import { labelField, setUpField } from './field.ts'

type FocusHandler = (event: FocusEvent, element: HTMLElement) => void

export type InputBooleanOptions = Options<{
  id: string
  name: string
  styleClass: string
  label: string
  labelDescription: string
  value: boolean | null
  readonly: boolean
  /** The label of the value true, beside the switch: by default, "True". With null, there is no label. */
  trueLabel: string | null
  /** The label of the value false, beside the switch: by default, "False". With null, there is no label. */
  falseLabel: string | null
  onFocus: FocusHandler
  onFocusOut: FocusHandler
}>

declare module '../../core/events.ts' {
  interface Events {
    change: null
  }
}

interface Switch {
  options: InputBooleanOptions
  track: HTMLElement
  falseSide: HTMLElement
  trueSide: HTMLElement
}

const { initState, stateOf, hasState } = componentState<Switch>('inputBoolean')

const isReadonly = (element: HTMLElement) => element.hasAttribute('readonly')

const readValue = (element: HTMLElement) => element.getAttribute('data-value') === 'true'

/**
 * Sets any value that a script may pass. Only `true` switches on, and all others switch off. `null` also removes the
 * attribute `data-value`.
 */
function writeValue(element: HTMLElement, value: unknown): void {
  if (value === null) element.removeAttribute('data-value')
  else element.setAttribute('data-value', String(value))
  const { track, falseSide, trueSide } = stateOf(element)
  const isOn = value === true
  track.classList.toggle('on', isOn)
  track.classList.toggle('off', !isOn)
  track.setAttribute('aria-checked', String(isOn))
  trueSide.classList.toggle('selected', isOn)
  falseSide.classList.toggle('selected', !isOn)
}

export const inputBoolean = registerComponent(
  'inputBoolean',
  {
    init(element, newOptions: InputBooleanOptions = {}) {
      const options = mergeOptions(hasState(element) ? stateOf(element).options : {}, newOptions)
      const { id, name, styleClass, label, labelDescription: description } = options
      setUpField(element, 'inputBoolean', { id })
      addClasses(element, styleClass)
      if (name) element.setAttribute('name', name)
      labelField(element, { for: element.id, label, description })
      const { track } = initState(element, signal => buildSwitch(element, options, signal))
      setReadonly(element, newOptions.readonly)
      track.focus({ preventScroll: true })
      const keepsValue = newOptions.value === undefined && element.hasAttribute('data-value')
      const value = keepsValue ? readValue(element) : newOptions.value
      if (value !== undefined) writeValue(element, value)
    },
    readonly: setReadonly,
  },
  {
    /** Returns the text that a form would send, such as "name=true", or an empty string if the switch has no name. */
    serialize(element) {
      const name = element.getAttribute('name')
      return name ? `${encodeURIComponent(name)}=${readValue(element)}` : ''
    },
  },
  {
    runInit: 'always',
    nullableOptions: ['value', 'trueLabel', 'falseLabel'],
    destroy: false,
    values: { value: { read: readValue, write: writeValue } },
  },
)

export const newInputBoolean = factoryFor<InputBooleanOptions>(inputBoolean)

function setReadonly(element: HTMLElement, readonly?: boolean): void {
  if (readonly === true) element.setAttribute('readonly', 'readonly')
  if (readonly === false) element.removeAttribute('readonly')
  stateOf(element).track.setAttribute('aria-readonly', String(isReadonly(element)))
}

/** Sets the value that the user has selected. Raises `change` if the value has changed. */
function selectValue(element: HTMLElement, value: boolean): void {
  if (isReadonly(element)) return
  const isNewValue = element.getAttribute('data-value') !== String(value)
  // An unchanged value is written, too. A script may have set the string "true" instead of the boolean: `data-value` is
  // then already "true", but the switch still looks off.
  writeValue(element, value)
  if (isNewValue) raise(element, 'change')
}

function buildSwitch(element: HTMLElement, options: InputBooleanOptions, signal: AbortSignal): Switch {
  const { trueLabel = 'True', falseLabel = 'False', label = trueLabel, onFocus, onFocusOut } = options
  const falseSide = newSide(element, falseLabel, false)
  const trueSide = newSide(element, trueLabel, true)
  const track = newTrack(element, label ?? '')
  const callUnlessReadonly = (handler: FocusHandler | undefined, event: FocusEvent) => {
    if (!isReadonly(element)) handler?.(event, element)
  }
  element.addEventListener('focusin', event => callUnlessReadonly(onFocus, event), { signal })
  element.addEventListener('focusout', event => callUnlessReadonly(onFocusOut, event), { signal })
  element.replaceChildren(div('', falseSide, track, trueSide))
  return { options, track, falseSide, trueSide }
}

function newSide(element: HTMLElement, label: string | null, value: boolean): HTMLElement {
  const side = document.createElement('span')
  side.className = 'switchLabel'
  side.textContent = label
  side.addEventListener('click', () => selectValue(element, value))
  return side
}

/** Creates the part between the two labels. This part can have the focus, and a click on it toggles the switch. */
function newTrack(element: HTMLElement, label: string): HTMLElement {
  const track = document.createElement('a')
  track.href = ''
  track.className = 'booleanSwitch'
  track.append(div('lever'))
  makePressable(track)
  track.setAttribute('role', 'switch')
  track.setAttribute('aria-label', label)
  track.setAttribute('aria-checked', 'false')
  track.addEventListener('click', event => {
    event.preventDefault()
    selectValue(element, !readValue(element))
  })
  return track
}
