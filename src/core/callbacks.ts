/** Calls a callback that comes from organisations' scripts. Values that aren't functions are ignored. */
export function runIfFunction(callback: unknown): void {
  if (typeof callback === 'function') callback()
}
