/** Puts a capability's names on the shared namespace `$`, for scripts that organisations add to their pages. */
import { hooks } from '../hooks.ts'

export function publish(names: Record<string, unknown>): void {
  Object.assign(window, { $: Object.assign(hooks, names) })
}
