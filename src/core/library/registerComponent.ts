/** Lets organisations' scripts register their own components. */
import {
  type AnyComponent,
  type ComponentDescription,
  registerComponent as registerAppComponent,
  registerScriptComponent,
} from '../component.ts'

type OtherArguments = Parameters<typeof registerAppComponent> extends [string, ...infer Others] ? Others : never

/**
 * Registers a component from its description, and publishes it on `$` under its name. A later registration with the
 * same name replaces the earlier one. Scripts can also call this function with the same arguments as the app's own
 * code; the component is then not published.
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
