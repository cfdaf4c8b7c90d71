/** How organisations' scripts bring components of their own. */
import {
  type AnyComponent,
  type Description,
  registerComponent as register,
  registerDescription,
} from '../component.ts'

/**
 * Takes what the house's own components are made of, or a description with a name and methods, which then stands on `$`
 * under its name. The last one of a name counts.
 */
export function registerComponent(component: Description | string, ...parts: unknown[]): AnyComponent {
  if (typeof component === 'string') return Reflect.apply(register, undefined, [component, ...parts])
  const entry = registerDescription(component)
  Reflect.set(window.$ as object, component.name, entry)
  return entry
}
