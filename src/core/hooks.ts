/**
 * Functions that the framework calls and the app defines. Organisations' scripts can replace these hooks on `$`. The
 * framework looks up a hook at each call, so a replacement takes effect immediately.
 */

export interface Hooks {
  /**
   * Calls back with the base URL of a server. The URL is empty if the page's own host is the server, and undefined if
   * the organisation has no server of this type.
   */
  getDatasourceUri(dataSourceType: string, callback: (uri: string | undefined) => void): void
  /** Adds headers to a request right before it is sent. */
  setRequestHeaders(request: Pick<XMLHttpRequest, 'setRequestHeader'>): void
  /** Called after a response with the status 401 or 403, which means that the server has refused the user. */
  onUnauthorized(failed?: unknown): void
  /** Returns the name of the transition between two pages, or undefined to switch without one. */
  getPageTransition?(oldPageName: string | undefined, newPageName: string): string | undefined
  /** Makes a floor the app's current node, which is the building, floor or other place that the user has opened. */
  selectFloor(floorId: number): void
  /** The offline versions of the catalogue's operations, if a script has loaded them. */
  offlineDataManager?: { dataSources: unknown }
}

export const hooks: Hooks = {
  getDatasourceUri() {},
  setRequestHeaders() {},
  onUnauthorized() {},
  selectFloor() {},
}
