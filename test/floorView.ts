/** Shows a floor view in the page of a test. */
import { onTestFinished, vi } from 'vitest'
import type { Result } from '../src/core/deferred.ts'
import type { FloorView, FloorViewFactory } from '../src/floorplan/floorView.ts'

export interface ShownFloorView {
  view: FloorView
  /** What the view has reported as tapped, such as "workspace 17". */
  taps: string[]
}

/** Creates a floor view that is 400 pixels wide, and destroys it when the test has finished. */
export function showFloorView(createView: FloorViewFactory, height: number): ShownFloorView {
  const container = document.createElement('div')
  container.id = 'picture'
  container.style.cssText = `position:absolute; top:0; left:0; width:400px; height:${height}px`
  // In the app, the buttons of the floor page cover the lower part of the view.
  container.innerHTML = '<div class="actionButtons" style="position:absolute; bottom:0; height:72px"></div>'
  document.body.append(container)
  const taps: string[] = []
  const view = createView(container, (kind, id) => taps.push(`${kind} ${id}`))
  onTestFinished(() => {
    view.destroy()
    document.body.replaceChildren()
    vi.unstubAllGlobals()
    vi.restoreAllMocks()
  })
  return { view, taps }
}

/** Waits until the view has drawn a floor or failed, and returns which of them has happened. */
export function outcomeOf(result: Result<unknown>): Promise<'drawn' | 'failed'> {
  return new Promise(resolve => {
    result.done(
      () => resolve('drawn'),
      () => resolve('failed'),
    )
  })
}
