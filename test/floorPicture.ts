/** For tests of the pictures of floors: the view in a container of its own, and the taps that it has told of. */
import { onTestFinished, vi } from 'vitest'
import type { Result } from '../src/core/deferred.ts'
import type { FloorView, FloorViewFactory } from '../src/floorplan/floorView.ts'

export interface ShownPicture {
  view: FloorView
  /** Such as "workspace 17". */
  taps: string[]
}

/** It is 400 pixels wide, and gone after the test. */
export function showPicture(newView: FloorViewFactory, height: number): ShownPicture {
  const container = document.createElement('div')
  container.id = 'picture'
  container.style.cssText = `position:absolute; top:0; left:0; width:400px; height:${height}px`
  // The page's buttons lie over the picture.
  container.innerHTML = '<div class="actionButtons" style="position:absolute; bottom:0; height:72px"></div>'
  document.body.append(container)
  const taps: string[] = []
  const view = newView(container, (kind, id) => taps.push(`${kind} ${id}`))
  onTestFinished(() => {
    view.destroy()
    document.body.replaceChildren()
    vi.unstubAllGlobals()
    vi.restoreAllMocks()
  })
  return { view, taps }
}

/** How a floor's building ends. */
export const ended = (result: Result<unknown>): Promise<string> =>
  new Promise(resolve =>
    result.done(
      () => resolve('drawn'),
      () => resolve('failed'),
    ),
  )
