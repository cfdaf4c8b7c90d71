/** Shows a sheet of paper that the user can move over a floor, to choose the area that is printed. */

import { BoxGeometry, Mesh } from 'three'
import { TransformControls } from 'three/examples/jsm/controls/TransformControls.js'
import type { Id } from '../../core/ids.ts'
import { materials } from './materials.ts'
import { type BlockFloor, type BlockView, findVisibleFloor, type Paper, redrawAll } from './state.ts'

/**
 * Shows a sheet of paper on a visible floor. It replaces the previous sheet, at the same position. Sizes are in metres.
 */
export function setPaper(view: BlockView, floorId: Id, width: number, height: number): void {
  unsetPaper(view)
  view.paper.width = width
  view.paper.height = height
  const floor = findVisibleFloor(view, floorId)
  if (!floor) return
  view.paper.sheet = createSheet(view, floor)
  redrawAll(view)
}

function createSheet(view: BlockView, floor: BlockFloor): NonNullable<Paper['sheet']> {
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

/** Removes the sheet of paper. Its size and position stay in `view.paper`. */
export function unsetPaper(view: BlockView): void {
  view.paper.sheet?.remove()
  view.paper.sheet = undefined
  redrawAll(view)
}

/** Creates a box the size of the paper. It is higher than the walls, so that they don't hide it. */
function createPaperMesh({ paper }: BlockView, floor: BlockFloor): Mesh {
  const { x, y, z } = floor.group.position
  const mesh = new Mesh(new BoxGeometry(1, 1, floor.height + 0.5), materials.paper)
  mesh.position.set(x + paper.offset.x, y + paper.offset.y, z + floor.height / 2)
  mesh.scale.set(paper.width!, paper.height!, 1)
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
    view.paper.offset = { x: x - floorPosition.x, y: y - floorPosition.y }
  })
  return controls
}
