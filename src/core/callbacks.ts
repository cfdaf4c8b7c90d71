/** Scripts hand over all kinds of things in a callback's place: what is no function is passed over. */
export function runIfFunction(callback: unknown): void {
  if (typeof callback === 'function') callback()
}
