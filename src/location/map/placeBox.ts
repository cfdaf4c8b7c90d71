/** An info box that is shown below a position on the map, and moves with the map. */
import { DomEvent, divIcon, type Map as LeafletMap, marker, type Point } from 'leaflet'
import { div } from '../../components/elements.ts'
import { newSpinner } from '../../components/frame/spinner.ts'
import { newIcon } from '../../components/icons.ts'
import { locale } from '../../core/locale.ts'
import { trackLoads } from '../../core/trackLoads.ts'
import { toLatLng } from './latLng.ts'
import type { MapMover } from './mapMover.ts'
import type { Position } from './position.ts'

export interface PlaceBox {
  open(position: Position): void
  /** Shows the content when it has loaded, and a spinner until then. Only the content of the latest call is shown. */
  fill(content: Promise<Node>): void
  close(): void
}

/** Where the box is relative to the zoom buttons in the map's top left corner. */
type BoxPlacement = 'rightOfButtons' | 'belowButtons'

export function createPlaceBox(map: LeafletMap, whenNotZooming: MapMover['whenNotZooming']): PlaceBox {
  const contentElement = div('content')
  const closeButton = createCloseButton()
  const box = div('placeBox', contentElement, closeButton)
  keepPointerEventsFromMap(box)
  // Without an empty title, the browser would show the map's tooltip over the box.
  box.title = ''

  const anchor = marker([0, 0], {
    icon: divIcon({ html: box, className: '', iconSize: [0, 0] }),
    interactive: false,
    // Keeps Leaflet from giving the box the role of a button.
    keyboard: false,
    pane: 'popupPane',
  })
  /** The map's top left corner with the zoom buttons, which are drawn over the box. */
  const zoomButtons = map.getContainer().querySelector<HTMLElement>('.leaflet-top.leaflet-left')!
  /** Whether the user has dragged the map since the box was opened. If so, the map doesn't move back to the box. */
  let wasMapDragged = false
  const contentLoads = trackLoads()

  function close() {
    anchor.remove()
    zoomButtons.style.visibility = ''
  }

  /** Makes the whole box visible. If it doesn't fit next to the zoom buttons, the buttons are hidden. */
  function bringIntoView() {
    if (!map.hasLayer(anchor)) return
    const availableSize = map.getSize().subtract([2, attributionHeight() + 2])
    box.style.maxHeight = `${availableSize.y}px`
    const placement = findPlacement(availableSize)
    zoomButtons.style.visibility = placement ? '' : 'hidden'
    if (!wasMapDragged) panToBox(placement)
  }

  /**
   * Returns where the box fits on the map: right of the zoom buttons or below them. If the box fits in both places,
   * returns the one for which the map has to move less.
   */
  function findPlacement({ x: availableWidth, y: availableHeight }: Point): BoxPlacement | undefined {
    // The buttons are in the map's top left corner, so their size is also the position of their right and bottom edge.
    const { offsetWidth: buttonsRight, offsetHeight: buttonsBottom } = zoomButtons
    const fitsRight = buttonsRight + box.offsetWidth <= availableWidth
    const fitsBelow = buttonsBottom + box.offsetHeight <= availableHeight
    if (!fitsBelow) return fitsRight ? 'rightOfButtons' : undefined
    if (!fitsRight) return 'belowButtons'
    // The anchor is at the middle of the box's top edge.
    const { x: boxCenter, y: boxTop } = map.latLngToContainerPoint(anchor.getLatLng())
    const boxLeft = boxCenter - box.offsetWidth / 2
    const requiredMoveToRight = buttonsRight - boxLeft
    const requiredMoveDown = buttonsBottom - boxTop
    return requiredMoveDown < requiredMoveToRight ? 'belowButtons' : 'rightOfButtons'
  }

  /** Moves the map just far enough to make the whole box visible in this placement. */
  function panToBox(placement: BoxPlacement | undefined) {
    const left = placement === 'rightOfButtons' ? zoomButtons.offsetWidth : 0
    const top = placement === 'belowButtons' ? zoomButtons.offsetHeight : 0
    const halfBoxWidth = box.offsetWidth / 2
    map.panInside(anchor.getLatLng(), {
      paddingTopLeft: [left + halfBoxWidth + 1, top + 1],
      paddingBottomRight: [halfBoxWidth + 1, box.offsetHeight + attributionHeight() + 1],
    })
  }

  const attributionHeight = () => map.attributionControl.getContainer()!.offsetHeight

  closeButton.addEventListener('click', close)
  map.getContainer().addEventListener('keydown', ({ key }) => {
    if (key === 'Escape') close()
  })
  map.on('dragstart', () => {
    wasMapDragged = true
  })
  map.on('resize', () => whenNotZooming(bringIntoView))

  return {
    open(position) {
      wasMapDragged = false
      anchor.setLatLng(toLatLng(position)).addTo(map)
      whenNotZooming(bringIntoView)
    },
    fill(content) {
      const contentLoad = contentLoads.start()
      contentElement.replaceChildren(newSpinner())
      content.then(node => {
        if (contentLoad.isOutdated) return
        contentElement.replaceChildren(node)
        whenNotZooming(bringIntoView)
      })
    },
    close,
  }
}

function createCloseButton(): HTMLElement {
  const button = document.createElement('button')
  button.type = 'button'
  button.className = 'close'
  button.ariaLabel = locale.msgMobileCommon.screenReader.close
  button.append(newIcon('close'))
  return button
}

/** Keeps pointer events in the box from reaching the markers below it. */
function keepPointerEventsFromMap(box: HTMLElement): void {
  DomEvent.disableClickPropagation(box)
  DomEvent.disableScrollPropagation(box)
  DomEvent.on(box, 'mousemove', DomEvent.stopPropagation)
}
