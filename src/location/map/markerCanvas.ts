/**
 * Draws all markers on one canvas over the map. With an element for each of thousands of markers, the map would
 * stutter. The canvas is larger than the visible area, so that short drags don't have to draw it again.
 */
import { Bounds, DomUtil, type Map as LeafletMap, type Point, point, type ZoomAnimEvent } from 'leaflet'
import { toLatLng } from './latLng.ts'
import { iconScaleFor, typicalSpacing } from './markerSizes.ts'
import { createSpriteCache, type MarkerIcon } from './markerSprites.ts'
import { isValidPosition, type Position } from './position.ts'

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

export interface MarkerCanvas {
  /** Adds a marker, or updates it after a change. Markers without a valid position aren't drawn. */
  addOrUpdate(marker: Marker): void
  remove(marker: Marker): void
  /** Returns the markers that a tap at this point of the map element could mean, the nearest first. */
  markersNear(point: Point): Marker[]
}

/**
 * How far the canvas extends beyond each edge of the visible area, as a fraction of the area's size. During a zoom, the
 * margin is smaller, because the markers may be drawn in every frame. It is still large enough for the markers that are
 * cut by the edge.
 */
const canvasMargin = 0.25
const canvasMarginDuringZoom = 0.06

/** The largest distance between a tap and the centre of the tapped marker, in pixels. */
const tapRadius = 24

/**
 * With at least this many markers, a zoom stretches the whole canvas, and the markers are drawn again only at its end.
 * Fewer markers are drawn in every frame of a zoom, and keep their size.
 */
const slowMarkerCount = 200

/** The timing of Leaflet's zoom animation, copied from its style sheet. */
const zoomTiming: KeyframeAnimationOptions = {
  duration: 250,
  easing: 'cubic-bezier(0, 0, 0.25, 1)',
  fill: 'forwards',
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

/** What the canvas shows, and where it is on the map. */
interface Drawing {
  /** The area that the canvas covers, in pixels of the map's projection at this scale. */
  area: Bounds
  scale: number
  /** Leaflet's pixel origin when the canvas was drawn. The position of the canvas is relative to this point. */
  pixelOrigin: Point
  pixelRatio: number
  /** Whether there are too many markers to draw them in every frame of a zoom. */
  isSlowToDraw: boolean
}

export function createMarkerCanvas(map: LeafletMap): MarkerCanvas {
  const canvas = DomUtil.create('canvas', 'markerCanvas', map.getPane('markerPane'))
  const context = canvas.getContext('2d')!
  const sprites = createSpriteCache(drawInNextFrame)
  /** The markers' centres in pixels at zoom level 0. For other zoom levels, multiply them by the view's scale. */
  const centers = new Map<Marker, Point>()
  /** The icons by their size and URL. Of several equal icons, only the first one is stored. */
  const iconsByKey = new Map<string, MarkerIcon>()
  /** Caches the results of `spacingOf`. The value for an icon is deleted when one of the icon's markers changes. */
  const spacings = new Map<MarkerIcon, number>()
  let drawing: Drawing = {
    area: new Bounds([0, 0], [0, 0]),
    scale: 1,
    pixelOrigin: point(0, 0),
    pixelRatio: 1,
    isSlowToDraw: false,
  }
  /** The running zoom animation, and the view in which it started. */
  let runningZoom: { startView: View; animation: Animation } | undefined
  /** The id of the requested animation frame, or 0. */
  let requestedFrame = 0
  let isMapRemoved = false

  /** Returns the visible area. During a zoom animation, Leaflet already returns the view at the animation's end. */
  function currentView(): View {
    const leafletView = { corner: map.getPixelBounds().min!, scale: map.getZoomScale(map.getZoom(), 0) }
    if (!runningZoom) return leafletView
    const progress = runningZoom.animation.effect!.getComputedTiming().progress ?? 1
    return interpolateViews(runningZoom.startView, leafletView, progress)
  }

  /** Returns the CSS transform that moves and stretches the canvas so that it fits the view. */
  function transformFor({ corner, scale }: View): string {
    const stretch = scale / drawing.scale
    const { x, y } = map.containerPointToLayerPoint(drawing.area.min!.multiplyBy(stretch).subtract(corner))
    return `translate(${x}px, ${y}px) scale(${stretch})`
  }

  /** Returns the visible markers in an area, with their centres relative to its top left corner. */
  function markersIn(area: Bounds, scale: number): PlacedMarker[] {
    const { x: left, y: top } = area.min!
    const { x: width, y: height } = area.getSize()
    const placedMarkers: PlacedMarker[] = []
    for (const [marker, center] of centers) {
      const x = center.x * scale - left
      const y = center.y * scale - top
      const isInArea = x >= 0 && y >= 0 && x <= width && y <= height
      if (isInArea && marker.visible !== false) placedMarkers.push({ marker, x, y })
    }
    return placedMarkers
  }

  function draw(): void {
    drawWithMargin(runningZoom ? canvasMarginDuringZoom : canvasMargin)
    if (runningZoom) drawInNextFrame()
  }

  /** Draws the markers in the next animation frame. Further calls until then have no effect. */
  function drawInNextFrame(): void {
    if (isMapRemoved || requestedFrame !== 0) return
    requestedFrame = requestAnimationFrame(draw)
  }

  function cancelRequestedFrame(): void {
    cancelAnimationFrame(requestedFrame)
    requestedFrame = 0
  }

  /** Draws the markers in the visible area and in a margin around it. `margin` is a fraction of the area's size. */
  function drawWithMargin(margin: number): void {
    cancelRequestedFrame()
    const view = currentView()
    const area = new Bounds(view.corner, view.corner.add(map.getSize())).pad(margin)
    const placedMarkers = markersIn(area, view.scale)
    drawing = {
      area,
      scale: view.scale,
      pixelOrigin: map.getPixelOrigin(),
      pixelRatio: window.devicePixelRatio,
      isSlowToDraw: placedMarkers.length >= slowMarkerCount,
    }
    sprites.setPixelRatio(drawing.pixelRatio)
    clearAndResizeCanvas(area.getSize(), drawing.pixelRatio)
    canvas.style.transform = transformFor(view)
    const markersToDraw = removeCoveredMarkers(sortByZIndex(placedMarkers))
    for (const placedMarker of markersToDraw) drawMarker(placedMarker)
  }

  function clearAndResizeCanvas({ x: width, y: height }: Point, pixelRatio: number): void {
    canvas.width = width * pixelRatio
    canvas.height = height * pixelRatio
    canvas.style.width = `${canvas.width / pixelRatio}px`
    canvas.style.height = `${canvas.height / pixelRatio}px`
  }

  function drawMarker({ marker: { icon }, x, y }: PlacedMarker): void {
    const spacing = spacingOf(icon) * drawing.scale
    const iconScale = iconScaleFor(spacing, icon.size)
    const sprite = sprites.get(icon, iconScale)
    if (!sprite) return
    const halfSize = (icon.size * iconScale) / 2
    // Copying a sprite to whole device pixels is several times faster than drawing it between them.
    const toDevicePixel = (coordinate: number) => Math.round(coordinate * drawing.pixelRatio)
    context.drawImage(sprite, toDevicePixel(x - halfSize), toDevicePixel(y - halfSize))
  }

  /**
   * Returns the typical distance between an icon's markers at zoom level 0. Markers outside the view count, too:
   * otherwise, dragging the map would change the size of those inside.
   */
  function spacingOf(icon: MarkerIcon): number {
    const cachedSpacing = spacings.get(icon)
    if (cachedSpacing !== undefined) return cachedSpacing
    const markersWithIcon = [...centers].filter(([marker]) => marker.icon === icon && marker.visible !== false)
    const spacing = typicalSpacing(markersWithIcon.map(([, center]) => center))
    spacings.set(icon, spacing)
    return spacing
  }

  /**
   * Returns the first icon with the same URL and size. Scripts may pass a new but equal icon with every marker: these
   * markers then share their sprites and their size.
   */
  function findEqualIcon(icon: MarkerIcon): MarkerIcon {
    const key = `${icon.size} ${icon.url}`
    const equalIcon = iconsByKey.get(key) ?? icon
    iconsByKey.set(key, equalIcon)
    return equalIcon
  }

  /** Draws the markers again if the map has moved beyond the edge of the canvas. */
  function onMove(): void {
    const isZooming = drawing.scale !== currentView().scale
    // `onZoomAnimation` and `onZoom` draw the markers during a zoom.
    if (isZooming) return
    const isCanvasInPlace = drawing.pixelOrigin.equals(map.getPixelOrigin())
    if (!isCanvasInPlace || !drawing.area.contains(map.getPixelBounds())) draw()
  }

  /**
   * Called when a zoom animation begins. If the markers are slow to draw, moves and stretches the canvas from the
   * current view to the final one. Otherwise, begins to draw the markers in every frame.
   */
  function onZoomAnimation({ center, zoom }: ZoomAnimEvent): void {
    const startView = currentView()
    const endCorner = map.project(center, zoom).subtract(map.getSize().divideBy(2))
    const endView = { corner: endCorner, scale: map.getZoomScale(zoom, 0) }
    runningZoom?.animation.cancel()
    const stretchingKeyframes = { transform: [transformFor(startView), transformFor(endView)] }
    // Without keyframes, the animation changes nothing, but `currentView` still reads the zoom's progress from it.
    const keyframes = drawing.isSlowToDraw ? stretchingKeyframes : null
    runningZoom = { startView, animation: canvas.animate(keyframes, zoomTiming) }
    if (!drawing.isSlowToDraw) drawInNextFrame()
  }

  /** Called for each frame of a zoom with two fingers. Leaflet doesn't animate such a zoom. */
  function onZoom(): void {
    if (runningZoom) return
    if (drawing.isSlowToDraw) canvas.style.transform = transformFor(currentView())
    else drawWithMargin(canvasMarginDuringZoom)
  }

  function onZoomEnd(): void {
    runningZoom?.animation.cancel()
    runningZoom = undefined
    draw()
  }

  map.on('move', onMove)
  map.on('zoomanim', onZoomAnimation)
  map.on('zoom', onZoom)
  map.on('zoomend', onZoomEnd)
  map.on('unload', () => {
    isMapRemoved = true
    cancelRequestedFrame()
  })

  return {
    addOrUpdate(marker) {
      marker.icon = findEqualIcon(marker.icon)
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
      const areaAroundTap = new Bounds(tap.subtract([tapRadius, tapRadius]), tap.add([tapRadius, tapRadius]))
      // `markersIn` returns positions relative to the corner of the area. The tap is at the centre of the area.
      const distanceToTap = ({ x, y }: PlacedMarker) => Math.hypot(x - tapRadius, y - tapRadius)
      return markersIn(areaAroundTap, scale)
        .filter(placedMarker => distanceToTap(placedMarker) <= tapRadius)
        .sort((a, b) => distanceToTap(a) - distanceToTap(b))
        .map(({ marker }) => marker)
    },
  }
}

/** Returns the view between two others. `progress` goes from 0 at the start to 1 at the end. */
function interpolateViews(start: View, end: View, progress: number): View {
  return {
    corner: start.corner.add(end.corner.subtract(start.corner).multiplyBy(progress)),
    scale: start.scale + (end.scale - start.scale) * progress,
  }
}

function sortByZIndex(markers: PlacedMarker[]): PlacedMarker[] {
  const zIndexOf = ({ marker }: PlacedMarker) => marker.zIndex ?? 0
  return [...markers].sort((a, b) => zIndexOf(a) - zIndexOf(b))
}

/** The width and height in pixels of the squares in which `removeCoveredMarkers` keeps one marker of each icon. */
const squareSize = 8

/**
 * Leaves out markers that are almost completely covered by a later marker with the same icon: of each icon, only the
 * last marker in a small square remains. This makes drawing a crowd several times faster.
 */
function removeCoveredMarkers(markersFromBottomToTop: PlacedMarker[]): PlacedMarker[] {
  const occupiedSquares = new Map<MarkerIcon, Set<number>>()
  const visibleMarkers: PlacedMarker[] = []
  const markersFromTopToBottom = [...markersFromBottomToTop].reverse()
  for (const placedMarker of markersFromTopToBottom) {
    const { icon } = placedMarker.marker
    const squaresOfIcon = occupiedSquares.get(icon) ?? new Set()
    occupiedSquares.set(icon, squaresOfIcon)
    const square = squareNumberOf(placedMarker)
    if (!squaresOfIcon.has(square)) visibleMarkers.push(placedMarker)
    squaresOfIcon.add(square)
  }
  return visibleMarkers.reverse()
}

/** Returns a different number for each square. The canvas is always narrower than 65,536 squares. */
function squareNumberOf({ x, y }: PlacedMarker): number {
  const column = Math.floor(x / squareSize)
  const row = Math.floor(y / squareSize)
  return row * 65_536 + column
}
