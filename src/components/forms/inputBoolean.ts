/** A switch between two labelled sides. Until its first value it stands in between, and reads false. */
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
  /** With null a side has no label. */
  trueLabel: string | null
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

const { startLife, stateOf, hasState } = componentState<Switch>('inputBoolean')

const isReadonly = (element: HTMLElement) => element.hasAttribute('readonly')

const sideValue = {
  read: (element: HTMLElement) => element.getAttribute('data-value') === 'true',
  /** Only true shows the true side, and null is no value. */
  write(element: HTMLElement, value: unknown) {
    if (value === null) element.removeAttribute('data-value')
    else element.setAttribute('data-value', String(value))
    const { track, falseSide, trueSide } = stateOf(element)
    track.classList.toggle('on', value === true)
    track.classList.toggle('off', value !== true)
    track.setAttribute('aria-checked', String(value === true))
    trueSide.classList.toggle('selected', value === true)
    falseSide.classList.toggle('selected', value !== true)
  },
}

export const inputBoolean = registerComponent(
  'inputBoolean',
  {
    init(element, given: InputBooleanOptions = {}) {
      const options = mergeOptions(hasState(element) ? stateOf(element).options : {}, given)
      const { id, name, styleClass, label, labelDescription: description } = options
      setUpField(element, 'inputBoolean', { id })
      addClasses(element, styleClass)
      if (name) element.setAttribute('name', name)
      labelField(element, { for: element.id, label, description })
      const { track } = startLife(element, life => build(element, options, life))
      setReadonly(element, given.readonly)
      track.focus({ preventScroll: true })
      const value =
        given.value === undefined && element.hasAttribute('data-value') ? sideValue.read(element) : given.value
      if (value !== undefined) sideValue.write(element, value)
    },
    readonly: setReadonly,
  },
  {
    /** As a form would send it; empty without a name. */
    serialize(element) {
      const name = element.getAttribute('name')
      return name ? `${encodeURIComponent(name)}=${sideValue.read(element)}` : ''
    },
  },
  { setUp: 'always', takesNull: ['value', 'trueLabel', 'falseLabel'], destroy: false, values: { value: sideValue } },
)

export const newInputBoolean = factoryFor<InputBooleanOptions>(inputBoolean)

function setReadonly(element: HTMLElement, readonly?: boolean): void {
  if (readonly === true) element.setAttribute('readonly', 'readonly')
  if (readonly === false) element.removeAttribute('readonly')
  stateOf(element).track.setAttribute('aria-readonly', String(isReadonly(element)))
}

function choose(element: HTMLElement, value: boolean): void {
  if (isReadonly(element)) return
  const isNew = element.getAttribute('data-value') !== String(value)
  // In any case: the text "true" is the value already, and shows the other side.
  sideValue.write(element, value)
  if (isNew) raise(element, 'change')
}

function build(element: HTMLElement, options: InputBooleanOptions, life: AbortSignal): Switch {
  const { trueLabel = 'True', falseLabel = 'False', label = trueLabel, onFocus, onFocusOut } = options
  const sideOf = (text: string | null, value: boolean) => {
    const side = document.createElement('span')
    side.className = 'switchLabel'
    side.textContent = text
    side.addEventListener('click', () => choose(element, value))
    return side
  }
  const track = document.createElement('a')
  track.href = ''
  track.className = 'booleanSwitch'
  track.append(div('lever'))
  makePressable(track)
  track.setAttribute('role', 'switch')
  track.setAttribute('aria-label', label ?? '')
  track.setAttribute('aria-checked', 'false')
  track.addEventListener('click', event => {
    event.preventDefault()
    choose(element, !sideValue.read(element))
  })

  const unlessReadonly = (handler?: FocusHandler) => (event: FocusEvent) => {
    if (!isReadonly(element)) handler?.(event, element)
  }
  element.addEventListener('focusin', unlessReadonly(onFocus), { signal: life })
  element.addEventListener('focusout', unlessReadonly(onFocusOut), { signal: life })

  const [falseSide, trueSide] = [sideOf(falseLabel, false), sideOf(trueLabel, true)]
  element.replaceChildren(div('', falseSide, track, trueSide))
  return { options, track, falseSide, trueSide }
}
