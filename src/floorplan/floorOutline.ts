/**
 * A floor as its records tell it: the outlines of the workspaces with their names, and a mark where each component
 * stands. The plan keeps a size at which rooms can be tapped, and is moved under the finger.
 */
import './floorOutline.css'
import type { FloorWorkspaceInfo, PlacedComponentInfo } from '../catalogue/records.ts'
import { div } from '../components/elements.ts'
import { deferred, type Result } from '../core/deferred.ts'
import { idFrom } from '../core/ids.ts'
import type { Fill, FloorSource, FloorView, NewFloorView, SelectableKind } from './floorView.ts'
import { type Box, boxAround, nearestTo, pathOf, scaleFor } from './outlineGeometry.ts'

export const newFloorOutline: NewFloorView = (container, onTap) => new FloorOutline(container, onTap)

type OnTap = Parameters<NewFloorView>[1]

/** Free ground around the rooms, in metres. */
const margin = 1
/** How far from a component a tap still means it, in pixels. */
const reach = 22

class FloorOutline implements FloorView {
  readonly #onTap: OnTap
  readonly #frame = div('floorOutline')
  readonly #drawing = newShape('svg')
  /** On top of everything else. */
  readonly #names = newShape('g')
  readonly #shapes = { workspace: new Map<number, SVGElement>(), component: new Map<number, SVGElement>() }
  readonly #rooms = new Map<number, Box>()
  #components: PlacedComponentInfo[] = []
  #plan = boxAround([])
  /** Pixels for each metre. */
  #scale = 1
  /** The room that is selected alone. */
  #chosen: Box | undefined
  #isTapping = false

  constructor(container: HTMLElement, onTap: OnTap) {
    this.#onTap = onTap
    this.#drawing.append(this.#names)
    this.#drawing.addEventListener('click', event => this.#tap(event))
    this.#frame.append(this.#drawing)
    container.append(this.#frame)
  }

  build(floor: FloorSource): Result<unknown> {
    const end = deferred<void, unknown>()
    const info = floor.getFloorInfo()
    floor.getWorkspaceInfos().done(workspaces => {
      // The user has moved on, and a large floor takes time to draw.
      if (!this.#frame.isConnected) return
      for (const workspace of workspaces) this.#drawWorkspace(workspace)
      this.#plan = boxAround(workspaces.flatMap(({ outline }) => outline?.coords ?? []))
      this.resize()
      info.done(({ floorComponentInfos = [], workspaceComponentInfos = [] }) => {
        this.#components = [...floorComponentInfos, ...workspaceComponentInfos]
        for (const component of this.#components) this.#drawComponent(component)
        end.succeed()
      }, end.fail)
    }, end.fail)
    return end
  }

  #drawWorkspace({ id, name, outline, outlineHoles, utilityCoord }: FloorWorkspaceInfo): void {
    if (!outline) return
    const box = boxAround(outline.coords)
    const room = newShape('path', { class: 'room', 'data-workspaceid': id, d: pathOf(outline, outlineHoles) })
    this.#names.before(room)
    this.#rooms.set(id, box)
    this.#shapes.workspace.set(id, room)
    if (!utilityCoord || !name) return
    const label = newShape('text', { x: utilityCoord.x, y: -utilityCoord.y })
    label.textContent = name
    // No wider than its room: a letter takes less than 0.7 of its height.
    label.style.setProperty('--largest', `${box.width / (name.length * 0.7)}px`)
    this.#names.append(label)
  }

  #drawComponent({ id, x, y }: PlacedComponentInfo): void {
    const mark = newShape('circle', { class: 'component', cx: x, cy: -y, r: 0.2 })
    this.#names.before(mark)
    this.#shapes.component.set(id, mark)
  }

  showSelection(kind: SelectableKind, ids: ReadonlySet<number>): void {
    if (kind !== 'workspace' && kind !== 'component') return
    for (const [id, shape] of this.#shapes[kind]) shape.classList.toggle('selected', ids.has(id))
    if (kind === 'component') return
    const [room, another] = [...ids].map(id => this.#rooms.get(id))
    this.#chosen = another ? undefined : room
    if (!this.#isTapping) this.#showChosen()
  }

  /** One room chosen elsewhere, in the list or by a search, is what the user wants to see. */
  #showChosen(): void {
    const room = this.#chosen
    if (!room) return
    const { clientWidth, clientHeight } = this.#frame
    this.#frame.scrollTo({
      left: (room.left + room.width / 2 - this.#plan.left + margin) * this.#scale - clientWidth / 2,
      top: (room.top + room.height / 2 - this.#plan.top + margin) * this.#scale - clientHeight / 2,
    })
  }

  /** Of several colours it shows the first. */
  setFill(workspaceId: number, fill: Fill | null): void {
    this.#shapes.workspace.get(workspaceId)?.style.setProperty('--fill', [fill ?? []].flat()[0] ?? null)
  }

  resetFills(): void {
    for (const shape of this.#shapes.workspace.values()) shape.style.removeProperty('--fill')
  }

  resize(): void {
    const { left, top, width, height } = this.#plan
    const { clientWidth, clientHeight } = this.#frame
    const buttons = Number.parseFloat(getComputedStyle(this.#frame).paddingBottom)
    const box = { left: left - margin, top: top - margin, width: width + 2 * margin, height: height + 2 * margin }
    this.#scale = scaleFor(box, [...this.#rooms.values()], { width: clientWidth, height: clientHeight - buttons })
    this.#drawing.setAttribute('viewBox', `${box.left} ${box.top} ${box.width} ${box.height}`)
    this.#drawing.setAttribute('width', String(box.width * this.#scale))
    this.#drawing.setAttribute('height', String(box.height * this.#scale))
    this.#drawing.style.setProperty('--pixel', `${1 / this.#scale}px`)
    this.#showChosen()
  }

  destroy(): void {
    this.#frame.remove()
  }

  #tap({ clientX, clientY, target }: MouseEvent): void {
    const { left, top } = this.#drawing.getBoundingClientRect()
    const x = (clientX - left) / this.#scale + this.#plan.left - margin
    const y = -((clientY - top) / this.#scale + this.#plan.top - margin)
    const component = nearestTo({ x, y }, this.#components, reach / this.#scale)
    const workspaceId = idFrom((target as Element).getAttribute('data-workspaceid'))
    this.#isTapping = true
    if (workspaceId !== null) this.#onTap('workspace', workspaceId)
    if (component) this.#onTap('component', component.id)
    this.#isTapping = false
  }
}

function newShape(name: string, attributes: Record<string, string | number> = {}): SVGElement {
  const shape = document.createElementNS('http://www.w3.org/2000/svg', name)
  for (const [attribute, value] of Object.entries(attributes)) shape.setAttribute(attribute, String(value))
  return shape
}
