/** A sheet over a floor that the user moves, to tell what is to be printed. */
import { BoxGeometry, Mesh } from 'three'
import { TransformControls } from 'three/examples/jsm/controls/TransformControls.js'
import type { Id } from '../../core/ids.ts'
import { materials } from './shapes.ts'
import { type BlockView, redrawAll, shownFloor } from './state.ts'

export function setPaper(view: BlockView, floorId: Id, width: number, height: number): void {
  unsetPaper(view)
  Object.assign(view.paper, { width, height })
  const floor = shownFloor(view, floorId)
  if (!floor) return
  const { offset } = view.paper
  const { x, y, z } = floor.group.position
  const mesh = new Mesh(new BoxGeometry(1, 1, floor.height + 0.5), materials.paper)
  mesh.position.set(x + offset.x, y + offset.y, z + floor.height / 2)
  mesh.scale.set(width, height, 1)

  const gizmo = new TransformControls(view.camera, view.renderer.domElement)
  gizmo.showZ = false
  gizmo.attach(mesh)
  gizmo.addEventListener('change', () => view.loop.requestRender())
  gizmo.addEventListener('dragging-changed', ({ value: isDragging }) => {
    view.control.setEnabled(!isDragging)
    if (!isDragging) Object.assign(offset, { x: mesh.position.x - x, y: mesh.position.y - y })
  })
  view.scene.add(mesh, gizmo.getHelper())
  view.paper.shown = {
    lookThrough(camera) {
      gizmo.camera = camera
    },
    end() {
      gizmo.detach()
      gizmo.getHelper().removeFromParent()
      gizmo.dispose()
      mesh.removeFromParent()
      mesh.geometry.dispose()
    },
  }
  redrawAll(view)
}

/** Its size and its place on the floor stay known. */
export function unsetPaper(view: BlockView): void {
  view.paper.shown?.end()
  view.paper.shown = undefined
  redrawAll(view)
}
