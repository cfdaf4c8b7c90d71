/** A box that hangs below a place on the map and moves with it. */
import { DomEvent, divIcon, type Map as LeafletMap, marker } from 'leaflet'
import { div } from '../../components/elements.ts'
import { busySign } from '../../components/frame/busySign.ts'
import { icon } from '../../components/icons.ts'
import { latest } from '../../core/latest.ts'
import { locale } from '../../core/locale.ts'
import { placeOf } from './latLng.ts'
import type { Position } from './position.ts'

export interface PlaceBox {
  open(position: Position): void
  /** Empties the box, and fills it when the content is there. Only the newest filling counts. */
  fill(content: Promise<Node>): void
  close(): void
}

export function createPlaceBox(map: LeafletMap, whenStill: (move: () => void) => void): PlaceBox {
  const content = div('content')
  const closeButton = document.createElement('button')
  closeButton.type = 'button'
  closeButton.className = 'close'
  closeButton.ariaLabel = locale.msgMobileCommon.screenReader.close
  closeButton.append(icon('close'))
  const box = div('placeBox', content, closeButton)
  // What the pointer does in the box is not meant for the markers under it.
  DomEvent.disableClickPropagation(box)
  DomEvent.disableScrollPropagation(box)
  DomEvent.on(box, 'mousemove', DomEvent.stopPropagation)
  box.title = ''

  const anchor = marker([0, 0], {
    icon: divIcon({ html: box, className: '', iconSize: [0, 0] }),
    interactive: false,
    // The box holds buttons, and is none.
    keyboard: false,
    pane: 'popupPane',
  })
  /** The corner with the buttons that zoom. They lie over the box. */
  const buttons = map.getContainer().querySelector<HTMLElement>('.leaflet-top.leaflet-left')!
  const close = () => {
    anchor.remove()
    buttons.style.visibility = ''
  }
  closeButton.addEventListener('click', close)
  map.getContainer().addEventListener('keydown', ({ key }) => {
    if (key === 'Escape') close()
  })

  /** Whoever drags the map looks at something else, and is not brought back when the content comes. */
  let isLeft = false
  map.on('dragstart', () => {
    isLeft = true
  })

  /**
   * Pans the map as little as it takes to see the whole box, beside the buttons or below them. Where there is no room for
   * both, the buttons hide.
   */
  function bringIntoView() {
    if (!map.hasLayer(anchor)) return
    const credit = map.attributionControl.getContainer()!.offsetHeight
    const view = map.getSize().subtract([2, credit + 2])
    box.style.maxHeight = `${view.y}px`
    const { offsetWidth: width, offsetHeight: height } = box
    const { offsetWidth: right, offsetHeight: bottom } = buttons
    const place = map.latLngToContainerPoint(anchor.getLatLng())
    const fitsBeside = right + width <= view.x
    const fitsBelow = bottom + height <= view.y
    const isBelow = fitsBelow && (!fitsBeside || bottom - place.y < right + width / 2 - place.x)
    buttons.style.visibility = fitsBeside || fitsBelow ? '' : 'hidden'
    if (isLeft) return
    map.panInside(anchor.getLatLng(), {
      paddingTopLeft: [width / 2 + 1 + (fitsBeside && !isBelow ? right : 0), 1 + (isBelow ? bottom : 0)],
      paddingBottomRight: [width / 2 + 1, height + credit + 1],
    })
  }
  map.on('resize', () => whenStill(bringIntoView))

  const fillings = latest()
  return {
    open(position) {
      isLeft = false
      anchor.setLatLng(placeOf(position)).addTo(map)
      whenStill(bringIntoView)
    },
    fill(filling) {
      const isNewest = fillings.start()
      content.replaceChildren(busySign())
      filling.then(node => {
        if (!isNewest()) return
        content.replaceChildren(node)
        whenStill(bringIntoView)
      })
    },
    close,
  }
}
