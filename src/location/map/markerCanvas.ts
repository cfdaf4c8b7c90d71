/**
 * Draws all markers on one canvas over the map. With an element for each of thousands of markers, the map would
 * stutter. The canvas is larger than the visible area, so that short drags don't have to draw it again.
 */
import { Bounds, DomUtil, type Map as LeafletMap, type Point, point } from 'leaflet'
import { toLatLng } from './latLng.ts'
import { iconScaleFor, iconScales, typicalSpacing } from './markerSizes.ts'
import { isValidPosition, type Position } from './position.ts'

export interface MarkerIcon {
  /** The address of a square image. Its centre is drawn at the marker's position. */
  url: string
  /** The full width and height in CSS pixels. Crowded markers are drawn smaller. */
  size: number
}

export interface Marker {
  position: Position
  icon: MarkerIcon
  /** The tooltip. */
  title?: string | undefined
  /** Markers with a higher value are drawn over the others. The default is 0. */
  zIndex?: number | undefined
  visible?: boolean | undefined
  /** Markers without this callback ignore taps. */
  onTap?: (() => void) | undefined
}

/**
 * How far the canvas extends beyond each edge of the visible area, as a part of its size. During a zoom, every frame
 * may be drawn: a smaller canvas is faster, but still includes the markers that are cut by the edge.
 */
const canvasMargin = 0.25
const canvasMarginDuringZoom = 0.06

/** The largest distance between a tap and the centre of the tapped marker, in pixels. */
const tapRadius = 24

export interface MarkerCanvas {
  /** Adds a marker, or updates it after a change. Markers without a valid position aren't drawn. */
  addOrUpdate(marker: Marker): void
  remove(marker: Marker): void
  /** Returns the markers that a tap at this point of the map element could mean, the nearest first. */
  markersNear(point: Point): Marker[]
}

/** A marker and the pixel at which its centre is drawn. */
interface PlacedMarker {
  marker: Marker
  x: number
  y: number
}

/** The visible area of the map. */
interface View {
  /** The top left corner in pixels, in the map's projection at this scale. */
  corner: Point
  /** The scale relative to zoom level 0. */
  scale: number
}

/**
 * From this number of markers on, a zoom stretches the canvas as it stretches the tiles, and the markers are drawn
 * again only at its end. Fewer markers are drawn in every frame of a zoom, and keep their size.
 */
const crowdSize = 200

/** The timing of Leaflet's zoom animation, copied from its style sheet. */
const zoomTiming: KeyframeAnimationOptions = {
  duration: 250,
  easing: 'cubic-bezier(0, 0, 0.25, 1)',
  fill: 'forwards',
}

/**
 * Leaves out markers that are almost completely covered by a later marker with the same icon: of each icon, only the
 * last marker in a square of 8 × 8 pixels remains. This makes drawing a crowd several times faster.
 */
function withoutCovered(markers: PlacedMarker[]): PlacedMarker[] {
  const occupiedSquares = new Map<MarkerIcon, Set<number>>()
  const uncovered = markers.reverse().filter(({ marker, x, y }) => {
    const squares = occupiedSquares.get(marker.icon) ?? new Set()
    occupiedSquares.set(marker.icon, squares)
    const square = (x >> 3) * 0x10000 + (y >> 3)
    if (squares.has(square)) return false
    squares.add(square)
    return true
  })
  return uncovered.reverse()
}

function renderSprite(image: HTMLImageElement, size: number): HTMLCanvasElement {
  const sprite = document.createElement('canvas')
  sprite.width = sprite.height = size
  sprite.getContext('2d')!.drawImage(image, 0, 0, sprite.width, sprite.height)
  return sprite
}

export function createMarkerCanvas(map: LeafletMap): MarkerCanvas {
  const canvas = DomUtil.create('canvas', 'markerCanvas', map.getPane('markerPane'))
  const context = canvas.getContext('2d')!
  /** The markers' centres in pixels at zoom level 0. Multiplied by a view's scale, they apply to that view. */
  const centers = new Map<Marker, Point>()
  /** One icon for each size and address: scripts may pass a new but equal icon with every marker. */
  const sharedIcons = new Map<string, MarkerIcon>()
  /** Each icon's image, rendered once for every icon scale. Undefined until the image has loaded. */
  const sprites = new Map<MarkerIcon, Map<number, HTMLCanvasElement> | undefined>()
  /** The cached spacing between an icon's markers at zoom level 0. Deleted when one of these markers changes. */
  const spacings = new Map<MarkerIcon, number>()
  /** What the canvas shows, and the map's pixel origin at that time, relative to which the canvas is positioned. */
  let drawn = { area: new Bounds([0, 0], [0, 0]), scale: 1, origin: point(0, 0), pixelRatio: 0, isCrowd: false }
  /** The running zoom animation, and the view in which it started. */
  let runningZoom: { from: View; animation: Animation } | undefined
  let nextFrame = 0

  /** Returns the visible area. During a zoom animation, the map already has the final view, so this interpolates. */
  function currentView(): View {
    const corner = map.getPixelBounds().min!
    const scale = map.getZoomScale(map.getZoom(), 0)
    if (!runningZoom) return { corner, scale }
    const { from, animation } = runningZoom
    const progress = animation.effect!.getComputedTiming().progress ?? 1
    return {
      corner: from.corner.add(corner.subtract(from.corner).multiplyBy(progress)),
      scale: from.scale + (scale - from.scale) * progress,
    }
  }

  /** Returns the CSS transform that moves and stretches the canvas so that it fits the view. */
  function transformFor({ corner, scale }: View): string {
    const stretch = scale / drawn.scale
    const { x, y } = map.containerPointToLayerPoint(drawn.area.min!.multiplyBy(stretch).subtract(corner))
    return `translate(${x}px, ${y}px) scale(${stretch})`
  }

  /** Returns the visible markers in an area, with their centres relative to its top left corner. */
  function markersIn(area: Bounds, scale: number): PlacedMarker[] {
    const { x: left, y: top } = area.min!
    const { x: width, y: height } = area.getSize()
    const found: PlacedMarker[] = []
    for (const [marker, center] of centers) {
      const x = center.x * scale - left
      const y = center.y * scale - top
      if (x >= 0 && y >= 0 && x <= width && y <= height && marker.visible !== false) found.push({ marker, x, y })
    }
    return found
  }

  function draw(isDuringZoom = runningZoom !== undefined): void {
    cancelAnimationFrame(nextFrame)
    nextFrame = 0
    const view = currentView()
    const { corner, scale } = view
    const margin = isDuringZoom ? canvasMarginDuringZoom : canvasMargin
    const area = new Bounds(corner, corner.add(map.getSize())).pad(margin)
    const pixelRatio = window.devicePixelRatio
    if (pixelRatio !== drawn.pixelRatio) sprites.clear()
    const markers = markersIn(area, scale)
    drawn = { area, scale, origin: map.getPixelOrigin(), pixelRatio, isCrowd: markers.length >= crowdSize }
    clearAndResizeCanvas(area.getSize(), pixelRatio)
    canvas.style.transform = transformFor(view)

    const zIndexOf = ({ marker }: PlacedMarker) => marker.zIndex ?? 0
    markers.sort((a, b) => zIndexOf(a) - zIndexOf(b))
    for (const marker of withoutCovered(markers)) drawMarker(marker)
    if (runningZoom) drawInNextFrame()
  }

  function clearAndResizeCanvas({ x: width, y: height }: Point, pixelRatio: number): void {
    canvas.width = width * pixelRatio
    canvas.height = height * pixelRatio
    canvas.style.width = `${canvas.width / pixelRatio}px`
    canvas.style.height = `${canvas.height / pixelRatio}px`
  }

  function drawMarker({ marker: { icon }, x, y }: PlacedMarker): void {
    const iconScale = iconScaleFor(spacingOf(icon) * drawn.scale, icon.size)
    const sprite = spriteOf(icon, iconScale)
    // Starts at whole device pixels: copying a sprite there is several times faster than drawing it between them.
    const startOf = (center: number) => Math.round((center - (icon.size * iconScale) / 2) * drawn.pixelRatio)
    if (sprite) context.drawImage(sprite, startOf(x), startOf(y))
  }

  /** Includes the markers outside the view. Otherwise, dragging the map would change the size of those inside. */
  function spacingOf(icon: MarkerIcon): number {
    const cached = spacings.get(icon)
    if (cached !== undefined) return cached
    const markersWithIcon = [...centers].filter(([marker]) => marker.icon === icon && marker.visible !== false)
    const spacing = typicalSpacing(markersWithIcon.map(([, center]) => center))
    spacings.set(icon, spacing)
    return spacing
  }

  /** Draws only once, even if thousands of markers have changed. */
  function drawInNextFrame(): void {
    nextFrame ||= requestAnimationFrame(() => draw())
  }

  /** Returns undefined until the icon's image has loaded. Then, the markers are drawn again. */
  function spriteOf(icon: MarkerIcon, iconScale: number): HTMLCanvasElement | undefined {
    if (!sprites.has(icon)) loadSprites(icon)
    return sprites.get(icon)?.get(iconScale)
  }

  function loadSprites(icon: MarkerIcon): void {
    sprites.set(icon, undefined)
    const image = new Image()
    image.addEventListener('load', () => {
      const render = (scale: number) => renderSprite(image, icon.size * scale * drawn.pixelRatio)
      sprites.set(icon, new Map(iconScales.map(scale => [scale, render(scale)])))
      drawInNextFrame()
    })
    image.src = icon.url
  }

  map.on('move', () => {
    // During a zoom, the listeners below draw the markers.
    if (drawn.scale !== currentView().scale) return
    const hasSameOrigin = drawn.origin.equals(map.getPixelOrigin())
    if (!hasSameOrigin || !drawn.area.contains(map.getPixelBounds())) draw()
  })
  map.on('zoomanim', ({ center, zoom }) => {
    const from = currentView()
    const corner = map.project(center, zoom).subtract(map.getSize().divideBy(2))
    const to = { corner, scale: map.getZoomScale(zoom, 0) }
    const stretching = drawn.isCrowd ? { transform: [transformFor(from), transformFor(to)] } : null
    runningZoom?.animation.cancel()
    // Without keyframes, the animation only measures the progress of the zoom.
    runningZoom = { from, animation: canvas.animate(stretching, zoomTiming) }
    if (!stretching) drawInNextFrame()
  })
  map.on('zoom', () => {
    if (runningZoom) return
    // Zooming with two fingers starts no animation, but raises this event for each frame.
    if (drawn.isCrowd) canvas.style.transform = transformFor(currentView())
    else draw(true)
  })
  map.on('zoomend', () => {
    runningZoom?.animation.cancel()
    runningZoom = undefined
    draw()
  })
  map.on('unload', () => cancelAnimationFrame(nextFrame))

  return {
    addOrUpdate(marker) {
      const iconKey = `${marker.icon.size} ${marker.icon.url}`
      if (!sharedIcons.has(iconKey)) sharedIcons.set(iconKey, marker.icon)
      marker.icon = sharedIcons.get(iconKey)!
      if (isValidPosition(marker.position)) centers.set(marker, map.project(toLatLng(marker.position), 0))
      else centers.delete(marker)
      spacings.delete(marker.icon)
      drawInNextFrame()
    },
    remove(marker) {
      centers.delete(marker)
      spacings.delete(marker.icon)
      drawInNextFrame()
    },
    markersNear(point) {
      const { corner, scale } = currentView()
      const tap = corner.add(point)
      const area = new Bounds(tap.subtract([tapRadius, tapRadius]), tap.add([tapRadius, tapRadius]))
      const distanceToTap = ({ x, y }: PlacedMarker) => Math.hypot(x - tapRadius, y - tapRadius)
      return markersIn(area, scale)
        .filter(placed => distanceToTap(placed) <= tapRadius)
        .sort((a, b) => distanceToTap(a) - distanceToTap(b))
        .map(({ marker }) => marker)
    },
  }
}
