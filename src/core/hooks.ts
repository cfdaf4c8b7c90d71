/**
 * What the framework leaves open for the app to answer. The functions are looked up at every call, so one that is
 * installed late takes effect from then on.
 */
export interface Hooks {
  /**
   * Calls back with the base address of a kind of server: an empty one for the page's own host, undefined when the
   * organisation has none.
   */
  getDatasourceUri(dataSourceType: string, callback: (uri: string | undefined) => void): void
  /** Puts headers on a request that is about to be sent. */
  setRequestHeaders(request: Pick<XMLHttpRequest, 'setRequestHeader'>): void
  /** A server refused the user: 401 or 403. */
  onUnauthorized(failed?: unknown): void
  /** The name of the transition between two pages. Undefined, or no such function, switches at once. */
  getPageTransition?(oldPageName: string | undefined, newPageName: string): string | undefined
  /** Makes a floor the current node, from wherever the user tapped it. */
  selectFloor(floorId: number): void
  /** What answers without a network too, where a script has brought it. It has the catalogue's calls, in its form. */
  offlineDataManager?: { dataSources: unknown }
}

export const hooks: Hooks = {
  getDatasourceUri() {},
  setRequestHeaders() {},
  onUnauthorized() {},
  selectFloor() {},
}
