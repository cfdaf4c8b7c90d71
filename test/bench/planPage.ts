/** The page for `plan.ts`. Shows the drawing of a floor in the app's floor plan, or with the library svg-pan-zoom. */
import './frames.ts'
import '../../src/components/theme.css'
import svgPanZoom from 'svg-pan-zoom'
import { hooks } from '../../src/core/hooks.ts'
import { floorplan } from '../../src/floorplan/plan/floorplan.ts'

const plan = document.getElementById('plan')!

interface PlanOptions {
  kind: 'app' | 'plain'
  dataUrl: string
  token: string
  floorId: number
}

function showPlan({ kind, dataUrl, token, floorId }: PlanOptions): Promise<void> {
  hooks.getDatasourceUri = (_type, callback) => callback(dataUrl)
  hooks.setRequestHeaders = request => request.setRequestHeader('tdTokenId', token)
  floorplan(plan)
  return new Promise(resolve => {
    floorplan(plan, 'open', floorId, () => {
      if (kind === 'plain') showDrawingWithLibrary(document.querySelector<SVGSVGElement>('#svgDrawing')!)
      resolve()
    })
  })
}

/** Shows the whole drawing as the server has sent it, without the styles and optimisations of the app's plan. */
function showDrawingWithLibrary(drawing: SVGSVGElement): void {
  // The app's styles only apply to the original id.
  drawing.id = 'plainDrawing'
  for (const group of drawing.querySelectorAll<SVGGElement>('#svgDrawingGroup > g')) group.style.display = ''
  document.getElementById('frame')!.replaceChildren(drawing)
  svgPanZoom(drawing, { viewportSelector: '#svgDrawingGroup', zoomScaleSensitivity: 0.1, minZoom: 0.1, maxZoom: 100 })
}

declare global {
  interface Window {
    showPlan: typeof showPlan
  }
}

window.showPlan = showPlan
