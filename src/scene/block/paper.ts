/** Shows a sheet of paper that the user can drag over a floor, to choose the area that is printed. */

import { BoxGeometry, Mesh } from 'three'
import { TransformControls } from 'three/examples/jsm/controls/TransformControls.js'
import type { Id } from '../../core/ids.ts'
import { materials } from './materials.ts'
import { type BlockFloor, type BlockView, findVisibleFloor, redrawAll, type VisiblePaper } from './state.ts'

/**
 * Shows a sheet of paper on a visible floor. It replaces the previous sheet, at the same position. Sizes are in metres.
 */
export function setPaper(view: BlockView, floorId: Id, width: number, height: number): void {
  unsetPaper(view)
  view.paperPlacement.width = width
  view.paperPlacement.height = height
  const floor = findVisibleFloor(view, floorId)
  if (!floor) return
  view.visiblePaper = addDraggablePaper(view, floor)
  redrawAll(view)
}

function addDraggablePaper(view: BlockView, floor: BlockFloor): VisiblePaper {
  const mesh = createPaperMesh(view, floor)
  const controls = createMoveControls(view, floor, mesh)
  view.scene.add(mesh, controls.getHelper())
  return {
    setCamera(camera) {
      controls.camera = camera
    },
    remove() {
      controls.detach()
      controls.getHelper().removeFromParent()
      controls.dispose()
      mesh.removeFromParent()
      mesh.geometry.dispose()
    },
  }
}

/** Removes the paper. Its size and position stay in `view.paperPlacement`. */
export function unsetPaper(view: BlockView): void {
  view.visiblePaper?.remove()
  view.visiblePaper = undefined
  redrawAll(view)
}

/** Creates a box the size of the paper. It is higher than the walls, so that they don't hide it. */
function createPaperMesh({ paperPlacement }: BlockView, floor: BlockFloor): Mesh {
  const { x, y, z } = floor.group.position
  const { width, height, offset } = paperPlacement
  const mesh = new Mesh(new BoxGeometry(1, 1, floor.height + 0.5), materials.paper)
  mesh.position.set(x + offset.x, y + offset.y, z + floor.height / 2)
  mesh.scale.set(width!, height!, 1)
  return mesh
}

/** Lets the user drag the paper horizontally. The camera control is disabled meanwhile. */
function createMoveControls(view: BlockView, floor: BlockFloor, paperMesh: Mesh): TransformControls {
  const floorPosition = floor.group.position.clone()
  const controls = new TransformControls(view.camera, view.renderer.domElement)
  controls.showZ = false
  controls.attach(paperMesh)
  controls.addEventListener('change', () => view.loop.requestRender())
  controls.addEventListener('dragging-changed', ({ value: isDragging }) => {
    view.control.setEnabled(!isDragging)
    if (isDragging) return
    const { x, y } = paperMesh.position
    view.paperPlacement.offset = { x: x - floorPosition.x, y: y - floorPosition.y }
  })
  return controls
}
