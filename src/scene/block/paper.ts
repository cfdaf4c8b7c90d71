/** A sheet of paper that the user moves over a floor, to choose what is printed. */

import { BoxGeometry, Mesh } from 'three'
import { TransformControls } from 'three/examples/jsm/controls/TransformControls.js'
import type { Id } from '../../core/ids.ts'
import { materials } from './materials.ts'
import { type BlockFloor, type BlockView, findVisibleFloor, redrawAll } from './state.ts'

/** Shows a paper of this size, in metres, on a visible floor. It replaces the last one, and starts at its position. */
export function setPaper(view: BlockView, floorId: Id, width: number, height: number): void {
  unsetPaper(view)
  view.paper.width = width
  view.paper.height = height
  const floor = findVisibleFloor(view, floorId)
  if (!floor) return

  const mesh = createPaperMesh(view, floor)
  const controls = createMoveControls(view, floor, mesh)
  view.scene.add(mesh, controls.getHelper())
  view.paper.shown = {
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
  redrawAll(view)
}

/** Removes the paper. Its size and position are kept for the next one. */
export function unsetPaper(view: BlockView): void {
  view.paper.shown?.remove()
  view.paper.shown = undefined
  redrawAll(view)
}

/** Creates a box that is higher than the walls, so that it is visible everywhere on the floor. */
function createPaperMesh({ paper }: BlockView, floor: BlockFloor): Mesh {
  const { x, y, z } = floor.group.position
  const mesh = new Mesh(new BoxGeometry(1, 1, floor.height + 0.5), materials.paper)
  mesh.position.set(x + paper.offset.x, y + paper.offset.y, z + floor.height / 2)
  mesh.scale.set(paper.width!, paper.height!, 1)
  return mesh
}

/** Lets the user move the paper horizontally. Meanwhile, the camera doesn't move. */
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
