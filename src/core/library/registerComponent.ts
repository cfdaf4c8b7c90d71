/** Lets organisations' scripts register their own components. */
import {
  type AnyComponent,
  type ComponentDescription,
  registerComponent as registerAppComponent,
  registerScriptComponent,
} from '../component.ts'

type OtherArguments = Parameters<typeof registerAppComponent> extends [string, ...infer Others] ? Others : never

/**
 * Registers a component for an organisation's script. If the script passes a description, the component is also
 * published on `$` under the name in the description, and replaces an earlier component with that name.
 *
 * If the script passes a name and the other arguments of `registerComponent` in `component.ts`, the component isn't
 * published.
 */
export function registerComponent(
  nameOrDescription: string | ComponentDescription,
  ...otherArguments: OtherArguments
): AnyComponent {
  if (typeof nameOrDescription === 'string') return registerAppComponent(nameOrDescription, ...otherArguments)
  const component = registerScriptComponent(nameOrDescription)
  Reflect.set(window.$ as object, nameOrDescription.name, component)
  return component
}
