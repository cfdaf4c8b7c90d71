/** Tells a block scene's owner what the pointer is over, and what was tapped. */
import type { Intersection, Mesh } from 'three'
import { raise } from '../../core/events.ts'
import { cameraType } from '../core/cameras.ts'
import { toDeviceCoordinates, type ViewPoint } from '../core/sceneRaycaster.ts'
import type { BlockView, Room } from './state.ts'

declare module '../../core/events.ts' {
  interface Events {
    workspaceHovered: { workspaceId: number }
    workspaceUnhovered: { workspaceId: number }
    workspaceClicked: { workspaceId: number }
    componentHovered: { componentId: number }
    componentUnhovered: { componentId: number }
    componentClicked: { componentId: number }
    componentTypeIconClicked: { componentId: number }
  }
}

export interface Pointer {
  /** Something was drawn: what lies under the pointer may have changed. */
  outdated(): void
  /** Tells what has come under the pointer since, and what has left it. */
  update(): void
}

/**
 * The result is undefined where the point hits no workspace.
 */
export const workspaceAt = ({ raycasters, camera }: BlockView, point: ViewPoint) =>
  raycasters.workspace.intersectionsAt(point, camera)[0]

const workspaceOf = (hit: Intersection<Mesh> | undefined) => hit && (hit.object as Room['mesh']).workspaceId

/**
 * One mesh stands for many components. Its `ids` list has an id for each triangle, so a hit on
 * triangle 5 gives `ids[5]`. The list must stay in the order of the triangles.
 */
function componentAt({ raycasters, camera }: BlockView, point: ViewPoint): number | undefined {
  const [hit] = raycasters.component.intersectionsAt(point, camera)
  return hit && (hit.object.userData['ids'] as number[])[hit.faceIndex!]
}

function iconAt({ raycasters, camera }: BlockView, point: ViewPoint): number | undefined {
  const [hit] = raycasters.icon.intersectionsAt(point, camera)
  return hit && (hit.object as Mesh & { componentId: number }).componentId
}

/**
 * The listeners for presses and moves only take notes. The search for hovered objects waits for
 * `update`, so many moves between two updates cost one search. `viewNow` is called again for each
 * search and tap instead of keeping one view. Aborting `life` removes the listeners, but doesn't
 * stop `update`.
 */
export function watchPointer(element: HTMLElement, viewNow: () => BlockView, life: AbortSignal): Pointer {
  let point: ViewPoint = { x: 0, y: 0 }
  let pressed = { clientX: 0, clientY: 0 }
  // True from the start, so that the first `update` searches even if the pointer hasn't moved.
  let isOutdated = true
  const hovered: { workspaceId?: number | undefined; componentId?: number | undefined } = {}

  // Leaving is told before entering: from room 3 to room 4, `workspaceUnhovered` with 3 comes
  // first, then `workspaceHovered` with 4. The comparisons with undefined let an id of 0 count as
  // a room.
  function hoverWorkspace(workspaceId: number | undefined): void {
    const former = hovered.workspaceId
    if (former === workspaceId) return
    hovered.workspaceId = workspaceId
    if (former !== undefined) raise(element, 'workspaceUnhovered', { workspaceId: former })
    if (workspaceId !== undefined) raise(element, 'workspaceHovered', { workspaceId })
  }

  // Kept apart from the workspace, so moving from a desk to the bare floor of the same room raises
  // only `componentUnhovered`.
  function hoverComponent(componentId: number | undefined): void {
    const former = hovered.componentId
    if (former === componentId) return
    hovered.componentId = componentId
    if (former !== undefined) raise(element, 'componentUnhovered', { componentId: former })
    if (componentId !== undefined) raise(element, 'componentHovered', { componentId })
  }

  element.addEventListener(
    'mousedown',
    ({ clientX, clientY }) => {
      pressed = { clientX, clientY }
    },
    { signal: life },
  )
  element.addEventListener(
    'mousemove',
    event => {
      point = toDeviceCoordinates(event, element)
      isOutdated = true
    },
    { signal: life },
  )
  element.addEventListener(
    'click',
    event => {
      // Who moved the view didn't mean what lies there.
      if (event.clientX !== pressed.clientX || event.clientY !== pressed.clientY) return
      const view = viewNow()
      const at = toDeviceCoordinates(event, element)
      // All three ids are found before the first event is raised, so a listener that changes the
      // scene can't alter what this tap reports.
      const workspaceId = workspaceOf(workspaceAt(view, at))
      const componentId = componentAt(view, at)
      const iconId = iconAt(view, at)
      if (workspaceId !== undefined) raise(element, 'workspaceClicked', { workspaceId })
      if (componentId !== undefined) raise(element, 'componentClicked', { componentId })
      if (iconId !== undefined) raise(element, 'componentTypeIconClicked', { componentId: iconId })
    },
    { signal: life },
  )

  return {
    outdated() {
      isOutdated = true
    },
    update() {
      if (!isOutdated) return
      // Reset before the search and the events, so that a call of `outdated` by a listener isn't
      // lost.
      isOutdated = false
      const view = viewNow()
      const isWalking = view.cameraType === cameraType.FPS
      // Passing undefined in first person also reports that the pointer has left whatever was
      // hovered before the camera changed.
      hoverWorkspace(isWalking ? undefined : workspaceOf(workspaceAt(view, point)))
      hoverComponent(isWalking ? undefined : componentAt(view, point))
    },
  }
}
