/**
 * A floor as its records tell it: the outlines of the workspaces with their names, and a mark where each component
 * stands. The plan keeps a size at which rooms can be tapped, and is moved under the finger.
 */
import './floorOutline.css'
import type { FloorInfo, FloorWorkspaceInfo, PlacedComponentInfo } from '../catalogue/records.ts'
import { div } from '../components/elements.ts'
import { after, converted, type Result } from '../core/deferred.ts'
import { idFrom } from '../core/ids.ts'
import { latest } from '../core/latest.ts'
import { plainColor } from './fill/colors.ts'
import type { Fill, FloorSource, FloorView, NewFloorView, SelectableKind } from './floorView.ts'
import { type Box, boxAround, nearestTo, pathOf, scaleFor } from './outlineGeometry.ts'
import { newShape } from './shapes.ts'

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
  readonly #floors = latest()
  #components: PlacedComponentInfo[] = []
  #plan = boxAround([])
  /** Pixels for each metre. */
  #scale = 1
  /** The room that is selected alone. */
  #chosen: Box | undefined

  constructor(container: HTMLElement, onTap: OnTap) {
    this.#onTap = onTap
    this.#drawing.append(this.#names)
    this.#drawing.addEventListener('click', event => this.#tap(event))
    this.#frame.append(this.#drawing)
    container.append(this.#frame)
  }

  show(floor: FloorSource): Result<unknown> {
    const isNewest = this.#floors.start()
    this.#clear()
    const info = floor.getFloorInfo()
    return after(floor.getWorkspaceInfos(), workspaces => {
      // A large floor takes time to draw, and the user may have moved on.
      if (isNewest()) this.#drawRooms(workspaces)
      return converted(info, found => {
        if (isNewest()) this.#drawComponents(found)
      })
    })
  }

  #clear(): void {
    this.#names.replaceChildren()
    this.#drawing.replaceChildren(this.#names)
    for (const shapes of [this.#rooms, ...Object.values(this.#shapes)]) shapes.clear()
    this.#components = []
    this.#chosen = undefined
    this.#frame.scrollTo(0, 0)
  }

  #drawRooms(workspaces: readonly FloorWorkspaceInfo[]): void {
    for (const workspace of workspaces) this.#drawWorkspace(workspace)
    this.#plan = boxAround(workspaces.flatMap(({ outline }) => outline?.coords ?? []))
    this.resize()
  }

  #drawComponents({ floorComponentInfos = [], workspaceComponentInfos = [] }: FloorInfo): void {
    this.#components = [...floorComponentInfos, ...workspaceComponentInfos]
    for (const component of this.#components) this.#drawComponent(component)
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
  }

  zoomTo(kind: SelectableKind, id: number): void {
    if (kind === 'workspace') this.#bringIntoSight(this.#rooms.get(id))
  }

  #bringIntoSight(room: Box | undefined): void {
    if (!room) return
    const { clientWidth, clientHeight } = this.#frame
    this.#frame.scrollTo({
      left: (room.left + room.width / 2 - this.#plan.left + margin) * this.#scale - clientWidth / 2,
      top: (room.top + room.height / 2 - this.#plan.top + margin) * this.#scale - clientHeight / 2,
    })
  }

  /** Of several colours it shows the first. */
  setFill(workspaceId: number, fill: Fill | null): void {
    this.#shapes.workspace.get(workspaceId)?.style.setProperty('--fill', plainColor([fill ?? []].flat()[0] ?? ''))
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
    this.#bringIntoSight(this.#chosen)
  }

  destroy(): void {
    this.#floors.start()
    this.#frame.remove()
  }

  #tap({ clientX, clientY, target }: MouseEvent): void {
    const { left, top } = this.#drawing.getBoundingClientRect()
    const x = (clientX - left) / this.#scale + this.#plan.left - margin
    const y = -((clientY - top) / this.#scale + this.#plan.top - margin)
    const component = nearestTo({ x, y }, this.#components, reach / this.#scale)
    const workspaceId = idFrom((target as Element).getAttribute('data-workspaceid'))
    if (workspaceId !== null) this.#onTap('workspace', workspaceId)
    if (component) this.#onTap('component', component.id)
  }
}
