/** Raises the events of a block scene when the user taps rooms and furniture, or moves the pointer over them. */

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
  /** The position of the pointer in the view, or the centre of the view if the pointer hasn't moved yet. */
  #pointer: Vector2Like = { x: 0, y: 0 }
  #pressPosition = { clientX: 0, clientY: 0 }
  /** Whether another object may be under the pointer since the last call of `updateHover`. */
  #isHoverOutdated = true
  #hoveredWorkspaceId: number | undefined
  #hoveredComponentId: number | undefined

  constructor(element: HTMLElement, view: BlockView, signal: AbortSignal) {
    this.#element = element
    this.#view = view
    element.addEventListener('mousedown', event => this.#onPress(event), { signal })
    element.addEventListener('mousemove', event => this.#onMove(event), { signal })
    element.addEventListener('click', event => this.#onClick(event), { signal })
  }

  #onPress({ clientX, clientY }: MouseEvent): void {
    this.#pressPosition = { clientX, clientY }
  }

  #onMove(event: MouseEvent): void {
    this.#pointer = toDeviceCoordinates(event, this.#element)
    this.#isHoverOutdated = true
  }

  /** Lets the next `updateHover` search for objects under the pointer again. Called after each frame that was drawn. */
  invalidate(): void {
    this.#isHoverOutdated = true
  }

  /** Raises events if a different object is under the pointer now. In first person, there are no hover events. */
  updateHover(): void {
    if (!this.#isHoverOutdated) return
    this.#isHoverOutdated = false
    const isFirstPerson = this.#view.cameraType === cameraType.FPS
    this.#hoverWorkspace(isFirstPerson ? undefined : workspaceIdAt(this.#view, this.#pointer))
    this.#hoverComponent(isFirstPerson ? undefined : componentIdAt(this.#view, this.#pointer))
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
    const { clientX, clientY } = this.#pressPosition
    const hasDraggedView = event.clientX !== clientX || event.clientY !== clientY
    if (hasDraggedView) return
    const point = toDeviceCoordinates(event, this.#element)
    const workspaceId = workspaceIdAt(this.#view, point)
    const componentId = componentIdAt(this.#view, point)
    const iconId = iconIdAt(this.#view, point)
    if (workspaceId !== undefined) raise(this.#element, 'workspaceClicked', { workspaceId })
    if (componentId !== undefined) raise(this.#element, 'componentClicked', { componentId })
    if (iconId !== undefined) raise(this.#element, 'componentTypeIconClicked', { componentId: iconId })
  }
}
