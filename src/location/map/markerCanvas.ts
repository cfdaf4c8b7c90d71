/**
 * Markers by the thousand: all of them are drawn on one canvas over the map, where an element for each would make it
 * stutter. The canvas reaches beyond the view, so that short drags draw nothing anew.
 */
import { Bounds, DomUtil, type Map as LeafletMap, type Point, point } from 'leaflet'
import { placeOf } from './latLng.ts'
import { partWithin, sizeSteps, usualRoom } from './markerSizes.ts'
import { isOnEarth, type Position } from './position.ts'

export interface MarkerIcon {
  /** The address of a square picture, whose centre lies on the marker's position. */
  url: string
  size: number
}

export interface Marker {
  position: Position
  icon: MarkerIcon
  /** Shown to a mouse that rests on the marker. */
  title?: string | undefined
  /** Higher ones lie over lower ones; 0 without one. */
  zIndex?: number | undefined
  visible?: boolean | undefined
  /** A marker without it takes no taps. */
  onTap?: (() => void) | undefined
}

/** How far the canvas reaches beyond each edge, as a part of the view: for a drag, and for markers cut by the edge. */
const margin = 0.25
const leastMargin = 0.06
/** How near to a marker's centre a tap has to come, in pixels. */
const reach = 24

export interface MarkerCanvas {
  /** Puts a marker on the map, or elsewhere on it when its position has changed. One without a position is not drawn. */
  put(marker: Marker): void
  remove(marker: Marker): void
  /** The markers in reach of a point of the view, the nearest first. */
  near(point: Point): Marker[]
}

interface Placed {
  marker: Marker
  x: number
  y: number
}

/** Where the map looks: the upper left corner of its view, in pixels of a scale that is 1 at zoom level 0. */
interface View {
  corner: Point
  scale: number
}

/** From this many on, a zoom stretches what is drawn, as it does the map's pictures, and draws when it has arrived. */
const crowd = 200

/** How a map zooms, as the library's style sheet has it. */
const zoomCourse: KeyframeAnimationOptions = {
  duration: 250,
  easing: 'cubic-bezier(0, 0, 0.25, 1)',
  fill: 'forwards',
}

/** Leaves out what a later marker with the same icon covers but for a rim: crowds are drawn several times faster. */
function withoutCovered(markers: Placed[]): Placed[] {
  const covered = new Map<MarkerIcon, Set<number>>()
  const seen = markers.reverse().filter(({ marker, x, y }) => {
    const cells = covered.get(marker.icon) ?? new Set()
    covered.set(marker.icon, cells)
    const cell = (x >> 3) * 0x10000 + (y >> 3)
    return !cells.has(cell) && cells.add(cell)
  })
  return seen.reverse()
}

function drawnOnce(picture: HTMLImageElement, size: number): HTMLCanvasElement {
  const sprite = document.createElement('canvas')
  sprite.width = sprite.height = size
  sprite.getContext('2d')!.drawImage(picture, 0, 0, sprite.width, sprite.height)
  return sprite
}

export function createMarkerCanvas(map: LeafletMap): MarkerCanvas {
  const canvas = DomUtil.create('canvas', 'markerCanvas', map.getPane('markerPane'))
  const context = canvas.getContext('2d')!
  /** Places in the pixels of zoom level 0. Those of other levels follow from them by scale. */
  const places = new Map<Marker, Point>()
  /** Scripts may write the same icon down for each marker: those with one picture and size are one. */
  const icons = new Map<string, MarkerIcon>()
  /** Each icon's picture in the sizes that have been needed; none until the picture has arrived. */
  const sprites = new Map<MarkerIcon, Map<number, HTMLCanvasElement> | undefined>()
  /** The usual room between the markers with an icon, at zoom level 0, until one of them comes or goes. */
  const rooms = new Map<MarkerIcon, number>()
  /** What the canvas shows, and the point that the map counted its pixels from. */
  let drawn = { area: new Bounds([0, 0], [0, 0]), scale: 1, origin: point(0, 0), density: 0, isCrowd: false }
  /** While the map zooms: where it comes from, and how far it is. */
  let zooming: { from: View; course: Animation } | undefined
  let frame = 0

  /** While the map zooms, every place goes straight from where it was to where it will be. */
  function viewNow(): View {
    const corner = map.getPixelBounds().min!
    const scale = map.getZoomScale(map.getZoom(), 0)
    if (!zooming) return { corner, scale }
    const { from, course } = zooming
    const done = course.effect!.getComputedTiming().progress ?? 1
    return {
      corner: from.corner.add(corner.subtract(from.corner).multiplyBy(done)),
      scale: from.scale + (scale - from.scale) * done,
    }
  }

  /** Where the canvas lies in a view, stretched to its scale. */
  function placeIn({ corner, scale }: View): string {
    const stretch = scale / drawn.scale
    const { x, y } = map.containerPointToLayerPoint(drawn.area.min!.multiplyBy(stretch).subtract(corner))
    return `translate(${x}px, ${y}px) scale(${stretch})`
  }

  /** The visible markers of an area, with their places in it. */
  function markersIn(area: Bounds, scale: number): Placed[] {
    const { x: left, y: top } = area.min!
    const { x: width, y: height } = area.getSize()
    const found: Placed[] = []
    for (const [marker, place] of places) {
      const x = place.x * scale - left
      const y = place.y * scale - top
      if (x >= 0 && y >= 0 && x <= width && y <= height && marker.visible !== false) found.push({ marker, x, y })
    }
    return found
  }

  /** The many drawings of a zoom have to be quick, and do without wide margins. */
  function draw(isPassing = zooming !== undefined): void {
    cancelAnimationFrame(frame)
    frame = 0
    const view = viewNow()
    const { corner, scale } = view
    const area = new Bounds(corner, corner.add(map.getSize())).pad(isPassing ? leastMargin : margin)
    const density = window.devicePixelRatio
    if (density !== drawn.density) sprites.clear()
    const inArea = markersIn(area, scale)
    drawn = { area, scale, origin: map.getPixelOrigin(), density, isCrowd: inArea.length >= crowd }
    const { x: width, y: height } = area.getSize()
    canvas.width = width * density
    canvas.height = height * density
    canvas.style.width = `${canvas.width / density}px`
    canvas.style.height = `${canvas.height / density}px`
    canvas.style.transform = placeIn(view)

    const level = ({ marker }: Placed) => marker.zIndex ?? 0
    const markers = withoutCovered(inArea.sort((a, b) => level(a) - level(b)))
    for (const { marker, x, y } of markers) {
      const { icon } = marker
      const part = partWithin(roomBetween(icon) * scale, icon.size)
      const sprite = spriteOf(icon, part)
      // On whole pixels of the screen a sprite is copied, which is several times faster than drawing it between them.
      const edge = (center: number) => Math.round((center - (icon.size * part) / 2) * density)
      if (sprite) context.drawImage(sprite, edge(x), edge(y))
    }
    if (zooming) drawSoon()
  }

  /** Those out of sight count too, or a drag would change the size of those in sight. */
  function roomBetween(icon: MarkerIcon): number {
    const known = rooms.get(icon)
    if (known !== undefined) return known
    const alike = [...places].filter(([marker]) => marker.icon === icon && marker.visible !== false)
    const room = usualRoom(alike.map(([, place]) => place))
    rooms.set(icon, room)
    return room
  }

  /** Thousands of markers may ask for one drawing. */
  function drawSoon(): void {
    frame ||= requestAnimationFrame(() => draw())
  }

  /** The icon's picture, drawn once for each size in the pixels of the screen; nothing until the picture has arrived. */
  function spriteOf(icon: MarkerIcon, size: number): HTMLCanvasElement | undefined {
    if (!sprites.has(icon)) {
      sprites.set(icon, undefined)
      const picture = new Image()
      picture.addEventListener('load', () => {
        sprites.set(icon, new Map(sizeSteps.map(step => [step, drawnOnce(picture, icon.size * step * drawn.density)])))
        drawSoon()
      })
      picture.src = icon.url
    }
    return sprites.get(icon)?.get(size)
  }

  map.on('move', () => {
    // The end of a zoom draws.
    if (drawn.scale !== viewNow().scale) return
    const isInPlace = drawn.origin.equals(map.getPixelOrigin())
    if (!isInPlace || !drawn.area.contains(map.getPixelBounds())) draw()
  })
  map.on('zoomanim', ({ center, zoom }) => {
    const from = viewNow()
    const corner = map.project(center, zoom).subtract(map.getSize().divideBy(2))
    const to = { corner, scale: map.getZoomScale(zoom, 0) }
    const stretching = drawn.isCrowd ? { transform: [placeIn(from), placeIn(to)] } : null
    zooming?.course.cancel()
    zooming = { from, course: canvas.animate(stretching, zoomCourse) }
    if (!stretching) drawSoon()
  })
  map.on('zoom', () => {
    // Two fingers zoom frame by frame.
    if (zooming) return
    if (drawn.isCrowd) canvas.style.transform = placeIn(viewNow())
    else draw(true)
  })
  map.on('zoomend', () => {
    zooming?.course.cancel()
    zooming = undefined
    draw()
  })
  map.on('unload', () => cancelAnimationFrame(frame))

  return {
    put(marker) {
      const look = `${marker.icon.size} ${marker.icon.url}`
      if (!icons.has(look)) icons.set(look, marker.icon)
      marker.icon = icons.get(look)!
      if (isOnEarth(marker.position)) places.set(marker, map.project(placeOf(marker.position), 0))
      else places.delete(marker)
      rooms.delete(marker.icon)
      drawSoon()
    },
    remove(marker) {
      places.delete(marker)
      rooms.delete(marker.icon)
      drawSoon()
    },
    near(point) {
      const { corner, scale } = viewNow()
      const at = corner.add(point)
      const distance = ({ x, y }: Placed) => Math.hypot(x - reach, y - reach)
      return markersIn(new Bounds(at.subtract([reach, reach]), at.add([reach, reach])), scale)
        .filter(placed => distance(placed) <= reach)
        .sort((a, b) => distance(a) - distance(b))
        .map(({ marker }) => marker)
    },
  }
}
