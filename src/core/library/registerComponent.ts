/** Lets organisations' scripts register their own components. */
import {
  type AnyComponent,
  type ComponentDescription,
  registerComponent as registerAppComponent,
  registerComponentDescription,
} from '../component.ts'

/**
 * Takes a component's description, and puts the component on `$` under its name. Also accepts the arguments with which
 * the app registers its own components. A later registration with the same name replaces the earlier one.
 */
export function registerComponent(
  component: ComponentDescription | string,
  ...otherArguments: unknown[]
): AnyComponent {
  if (typeof component === 'string') {
    return Reflect.apply(registerAppComponent, undefined, [component, ...otherArguments])
  }
  const registered = registerComponentDescription(component)
  Reflect.set(window.$ as object, component.name, registered)
  return registered
}
