/**
 * Raises events on the element of a block scene when the user taps a room or furniture, or moves the pointer over it.
 */

import type { Intersection, Mesh, Vector2Like } from 'three'
import { raise } from '../../core/events.ts'
import { cameraType } from '../core/cameras.ts'
import { toDeviceCoordinates } from '../core/sceneRaycaster.ts'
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

export const findWorkspaceHit = (
  { raycasters, camera }: BlockView,
  point: Vector2Like,
): Intersection<Mesh> | undefined => raycasters.workspace.intersectionsAt(point, camera)[0]

function workspaceIdAt(view: BlockView, point: Vector2Like): number | undefined {
  const hit = findWorkspaceHit(view, point)
  return hit && (hit.object as Room['mesh']).workspaceId
}

function componentIdAt({ raycasters, camera }: BlockView, point: Vector2Like): number | undefined {
  const [hit] = raycasters.component.intersectionsAt(point, camera)
  if (!hit) return undefined
  const idsByTriangle = hit.object.userData['ids'] as number[]
  return idsByTriangle[hit.faceIndex!]
}

/** Returns the id of the component whose icon is at this point. */
function iconIdAt({ raycasters, camera }: BlockView, point: Vector2Like): number | undefined {
  const [hit] = raycasters.icon.intersectionsAt(point, camera)
  return hit && (hit.object as Mesh & { componentId: number }).componentId
}

export class PointerEvents {
  readonly #element: HTMLElement
  readonly #view: BlockView
  /** The position of the pointer in the view. Before it first moves, this is the centre. */
  #pointer: Vector2Like = { x: 0, y: 0 }
  #pressPosition = { clientX: 0, clientY: 0 }
  #isOutdated = true
  #hoveredWorkspaceId: number | undefined
  #hoveredComponentId: number | undefined

  constructor(element: HTMLElement, view: BlockView, signal: AbortSignal) {
    this.#element = element
    this.#view = view
    element.addEventListener(
      'mousedown',
      ({ clientX, clientY }) => {
        this.#pressPosition = { clientX, clientY }
      },
      { signal },
    )
    element.addEventListener(
      'mousemove',
      event => {
        this.#pointer = toDeviceCoordinates(event, element)
        this.#isOutdated = true
      },
      { signal },
    )
    element.addEventListener('click', event => this.#onClick(event), { signal })
  }

  /** Call this after a frame was drawn: another object may be under the pointer now. */
  invalidate(): void {
    this.#isOutdated = true
  }

  /** Raises events if the pointer is over another object than at the last call. In first person, it is over none. */
  updateHover(): void {
    if (!this.#isOutdated) return
    this.#isOutdated = false
    const isWalking = this.#view.cameraType === cameraType.FPS
    this.#hoverWorkspace(isWalking ? undefined : workspaceIdAt(this.#view, this.#pointer))
    this.#hoverComponent(isWalking ? undefined : componentIdAt(this.#view, this.#pointer))
  }

  #hoverWorkspace(workspaceId: number | undefined): void {
    const previousId = this.#hoveredWorkspaceId
    if (workspaceId === previousId) return
    this.#hoveredWorkspaceId = workspaceId
    if (previousId !== undefined) raise(this.#element, 'workspaceUnhovered', { workspaceId: previousId })
    if (workspaceId !== undefined) raise(this.#element, 'workspaceHovered', { workspaceId })
  }

  #hoverComponent(componentId: number | undefined): void {
    const previousId = this.#hoveredComponentId
    if (componentId === previousId) return
    this.#hoveredComponentId = componentId
    if (previousId !== undefined) raise(this.#element, 'componentUnhovered', { componentId: previousId })
    if (componentId !== undefined) raise(this.#element, 'componentHovered', { componentId })
  }

  #onClick(event: MouseEvent): void {
    // If the pointer has moved since the press, the user has dragged the view.
    const { clientX, clientY } = this.#pressPosition
    if (event.clientX !== clientX || event.clientY !== clientY) return
    const point = toDeviceCoordinates(event, this.#element)
    const workspaceId = workspaceIdAt(this.#view, point)
    const componentId = componentIdAt(this.#view, point)
    const iconId = iconIdAt(this.#view, point)
    if (workspaceId !== undefined) raise(this.#element, 'workspaceClicked', { workspaceId })
    if (componentId !== undefined) raise(this.#element, 'componentClicked', { componentId })
    if (iconId !== undefined) raise(this.#element, 'componentTypeIconClicked', { componentId: iconId })
  }
}
