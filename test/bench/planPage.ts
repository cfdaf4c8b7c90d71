/** What `plan.ts` measures, inside the page: a large floor on our plan, and the same drawing moved by a library. */
import '../../src/components/theme.css'
import svgPanZoom from 'svg-pan-zoom'
import { hooks } from '../../src/core/hooks.ts'
import { floorplan } from '../../src/floorplan/plan/floorplan.ts'

const plan = document.getElementById('plan')!

/** Shows the floor. The library gets all that is in the drawing, as it comes: names, furniture and rooms. */
function show(kind: 'ours' | 'plain', dataUrl: string, token: string, floorId: number): Promise<void> {
  hooks.getDatasourceUri = (_type, callback) => callback(dataUrl)
  hooks.setRequestHeaders = request => request.setRequestHeader('tdTokenId', token)
  floorplan(plan)
  return new Promise(resolve => {
    floorplan(plan, 'open', floorId, () => {
      if (kind === 'plain') moveByLibrary(document.querySelector<SVGSVGElement>('#svgDrawing')!)
      resolve()
    })
  })
}

function moveByLibrary(drawing: SVGSVGElement): void {
  // Out of reach of our plan's own styles.
  drawing.id = 'plainDrawing'
  for (const group of drawing.querySelectorAll<SVGGElement>('#svgDrawingGroup > g')) group.style.display = ''
  document.getElementById('frame')!.replaceChildren(drawing)
  svgPanZoom(drawing, { viewportSelector: '#svgDrawingGroup', zoomScaleSensitivity: 0.1, minZoom: 0.1, maxZoom: 100 })
}

let longestFrame = 0

/** Watches the frames from now on; `longestFrame` tells the longest since the last call. */
function watchFrames(): void {
  longestFrame = 0
  let last = performance.now()
  requestAnimationFrame(function next(now) {
    longestFrame = Math.max(longestFrame, now - last)
    last = now
    requestAnimationFrame(next)
  })
}

export interface PlanMeasure {
  show: typeof show
  watchFrames(): void
  longestFrame(): number
}

declare global {
  interface Window {
    measurePlan: PlanMeasure
  }
}

window.measurePlan = { show, watchFrames, longestFrame: () => longestFrame }
