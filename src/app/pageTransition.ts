/**
 * Chooses the animation with which the app switches to another page. The main pages are in a row, in the order of the
 * navigation bar, and the detail pages are to the right of them.
 */

const mainPages = ['map', 'information', 'search', 'user']
const detailPages = ['person', 'organisation', 'component']

/**
 * Returns "fromLeft" or "fromRight", the side from which the new page slides in, or "fade". Returns undefined if the
 * page changes without an animation.
 */
export function getPageTransition(oldPageName: string | undefined, newPageName: string): string | undefined {
  if (!oldPageName) return undefined
  const oldPage = treatFloorPageAsMap(oldPageName)
  const newPage = treatFloorPageAsMap(newPageName)
  if (oldPage === 'selection') return 'fromLeft'
  if (detailPages.includes(oldPage)) return detailPages.includes(newPage) ? 'fromRight' : 'fromLeft'
  if (!mainPages.includes(oldPage)) return undefined
  if (oldPage === newPage) return 'fade'
  const isLeftOfOldPage = mainPages.includes(newPage) && mainPages.indexOf(newPage) < mainPages.indexOf(oldPage)
  return isLeftOfOldPage ? 'fromLeft' : 'fromRight'
}

/** Returns "map" for both floor pages, because they have the map's position in the row of main pages. */
function treatFloorPageAsMap(pageName: string): string {
  return pageName === 'floor' || pageName === 'floorplan' ? 'map' : pageName
}
