/**
 * Which way pages slide. The main pages lie side by side as the navigation bar orders them, the detail pages to the
 * right of them all.
 */
const mainPages = ['map', 'information', 'search', 'user']
const detailPages = ['person', 'organisation', 'component']

/** A floor is shown in the map's place, on whichever page the generation has for it. */
const placeOf = (page: string) => (page === 'floor' || page === 'floorplan' ? 'map' : page)

export function getPageTransition(oldPageName: string | undefined, newPageName: string): string | undefined {
  if (!oldPageName) return undefined
  const from = placeOf(oldPageName)
  const to = placeOf(newPageName)
  if (from === 'selection') return 'fromLeft'
  if (detailPages.includes(from)) return detailPages.includes(to) ? 'fromRight' : 'fromLeft'
  if (!mainPages.includes(from)) return undefined
  if (from === to) return 'fade'
  const isFurtherLeft = mainPages.includes(to) && mainPages.indexOf(to) < mainPages.indexOf(from)
  return isFurtherLeft ? 'fromLeft' : 'fromRight'
}
