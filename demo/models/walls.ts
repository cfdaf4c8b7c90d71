/** The walls and columns of a floor: solid between their openings, with what lies below a window and above a lintel. */
import { isWithin } from '../organisation/geometry.ts'
import type { FloorPlan, Wall } from '../organisation/plan/floorPlan.ts'
import { wallAt } from '../organisation/plan/walls.ts'
import { around, faceGeometry, lineGeometry } from './geometries.ts'
import { type Geometry, seenIn } from './graphModel.ts'
import { box, type Surface } from './surfaces.ts'
import { edgeColor, wallEdges } from './wallEdges.ts'
import { type HighWall, type WallHeights, withHeights } from './wallHeights.ts'
import { type Block, type Side, sidesOf, type WallLine, wallLine } from './wallLine.ts'

interface WallBlock extends Block {
  sides: Side[]
  /** Lies below or above an opening, which the plan shows open. */
  atOpening: boolean
}

export function wallGeometries(plan: FloorPlan, heights: WallHeights): Geometry[] {
  const built = new Map<string, { materialName: string; viewMode: number; surfaces: Surface[] }>()
  function surfacesOf(materialName: string, atOpening: boolean) {
    const key = `${materialName} ${atOpening}`
    const kind = built.get(key) ?? { materialName, viewMode: atOpening ? seenIn.space : seenIn.all, surfaces: [] }
    built.set(key, kind)
    return kind.surfaces
  }
  const walls = withHeights(plan, heights)
  for (const wall of walls) {
    const line = wallLine(wall)
    const skin = skinOf(plan, wall, line)
    for (const block of blocksOf(walls, wall, line)) {
      for (const side of block.sides) {
        surfacesOf(skin(side, block), block.atOpening).push(...sidesOf(line, block, [side]))
      }
    }
  }
  const columnTop = heights.inner + 0.02
  for (const column of plan.columns) {
    const [low, , high] = column
    const [width, depth] = [high!.x - low!.x, high!.y - low!.y]
    const sides = box('', [width, depth, columnTop], [low!.x + width / 2, low!.y + depth / 2, 0])
    surfacesOf('wall top', false).push(sides.pop()!)
    surfacesOf('wall', false).push(...sides)
  }
  const columnEdges = plan.columns.map(column => around(column, columnTop + 0.01, edgeColor))
  return [
    ...[...built.values()].map(({ surfaces, ...head }) => faceGeometry(head, [{ of: surfaces }])),
    lineGeometry({ materialName: 'lines', viewMode: seenIn.plan }, [{ of: [...wallEdges(walls), ...columnEdges] }]),
  ]
}

/** So far the parts around an opening reach into the wall beside it, or light shines through between them. */
const seam = 0.01

/** Cuts a wall at its openings. An end that meets another wall stays open, since nobody sees it. */
function blocksOf(walls: readonly HighWall[], wall: HighWall, line: WallLine): WallBlock[] {
  const { height } = wall
  const half = wall.thickness / 2
  const meets = { start: wallAt(walls, wall.from), end: wallAt(walls, wall.to) }
  // at a corner of two inner walls, both reach around it
  const reach = wall.outer ? 0 : half
  const blocks: WallBlock[] = []
  const add = (from: number, to: number, low: number, high: number, sides: Side[], atOpening = false) => {
    if (high > low) blocks.push({ along: [from, to], aside: [-half, half], height: [low, high], sides, atOpening })
  }
  let from = meets.start ? 0 : -reach
  const sides: Side[] = ['left', 'right', 'top']
  let ends: Side[] = meets.start ? [] : ['start']
  for (const { left, right, sill, head } of openingsOf(wall, line)) {
    add(from, left, 0, height, [...sides, ...ends])
    add(left, left, sill, Math.min(head, height), ['end'], true)
    add(right, right, sill, Math.min(head, height), ['start'], true)
    add(left - seam, right + seam, 0, Math.min(sill, height), sides, true)
    add(left - seam, right + seam, head, height, [...sides, 'bottom'], true)
    from = right
    ends = []
  }
  if (!meets.end) ends = [...ends, 'end']
  add(from, line.length + (meets.end ? 0 : reach), 0, height, [...sides, ...ends])
  return blocks
}

function openingsOf({ doors, windows }: Wall, line: WallLine) {
  return [...doors, ...windows]
    .map(({ at, width, threshold, height }) => {
      const middle = line.along(at)
      return { left: middle - width / 2, right: middle + width / 2, sill: threshold, head: threshold + height }
    })
    .sort((a, b) => a.left - b.left)
}

/** The material of each side of a wall: the outer walls show their facade to the world. */
function skinOf({ outline }: FloorPlan, wall: HighWall, line: WallLine) {
  const { outer, thickness } = wall
  const beyond = thickness / 2 + 0.1
  const faces = (along: number, aside: number) =>
    outer && !isWithin(outline, line.at(along, aside, 0)) ? 'facade' : 'wall'
  const left = faces(line.length / 2, beyond)
  const right = faces(line.length / 2, -beyond)
  const start = faces(-0.1, 0)
  const end = faces(line.length + 0.1, 0)
  return (side: Side, { along, height }: Block) => {
    if (side === 'top') return height[1] < wall.height ? 'wall' : 'wall top'
    if (side === 'left') return left
    if (side === 'right') return right
    if (side === 'start' && along[0] <= 0) return start
    return side === 'end' && along[1] >= line.length ? end : 'wall'
  }
}
