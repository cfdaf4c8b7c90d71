/**
 * The pictures of a record as a strip, and two buttons for new ones. The caller has the list, uploads what is new, and
 * learns which picture was tapped. A picture that could not be uploaded stays in the strip until it is: the camera keeps
 * no copy.
 */
import './pictureSelect.css'
import { chooseDataSources } from '../../../catalogue/dataSources.ts'
import { registerComponent } from '../../../core/component.ts'
import { componentState } from '../../../core/componentState.ts'
import { format } from '../../../core/format/text.ts'
import type { Id } from '../../../core/ids.ts'
import { imageDataUrl } from '../../../core/imageDataUrl.ts'
import { locale } from '../../../core/locale.ts'
import { generateElementId } from '../../../core/siblings.ts'
import { type LoadTracker, trackLoads } from '../../../core/trackLoads.ts'
import type { PictureRequest } from '../../../platform/bridge.ts'
import { div, type Options } from '../../elements.ts'
import { makePressable } from '../../pressable.ts'
import { appendUntilLifeEnds } from '../appendUntilLifeEnds.ts'
import { newButtonBox } from './pictureButtons.ts'
import { pictureForm } from './pictureForm.ts'
import { clearSinglePicture, startSinglePicture } from './singlePicture.ts'
import { takePicture, uploadForm } from './takePicture.ts'
import { newUnsentPicture, unsentPicturesOf } from './unsentPicture.ts'

/** One picture of the strip. All its fields become attributes of the thumbnail. */
export interface ImageOption {
  /** None, or 0, for a picture that the gallery doesn't have. One with "_" is on the device alone. */
  galleryImageFileId?: Id | null | undefined
  documentFileId?: Id | null | undefined
  /** The thumbnail's address. Without one it is fetched, and kept here. */
  src?: string | null | undefined
  [attribute: string]: unknown
}

export type PictureSelectOptions = Options<{
  id: string
  fnGetImages(callback: (pictures: ImageOption[]) => void): void
  fnUploadImage(form: FormData, onSuccess: () => void, onError: (error?: unknown) => void): void
  fnOnClick(event: MouseEvent, picture: ImageOption): void
  /** Without any, they are in English. */
  messages: Options<{ takePhotoButtonLabel: string; chooseImageButtonLabel: string; deleteImageButtonLabel: string }>
  /** Thumbnails are there without a network too. */
  offlineSupport: boolean
  /** No new pictures. */
  readonly: boolean
  /** The record that has the pictures: those not uploaded yet go to the widget that takes the place of this one. */
  owner: string
}>

interface PictureSelect {
  options: PictureSelectOptions
  strip: HTMLElement
  buttonBox: HTMLElement | undefined
  loads: LoadTracker
}

const { startLife, stateOf, hasState } = componentState<PictureSelect>('pictureSelect')

export const pictureSelect = registerComponent(
  'pictureSelect',
  {
    init(element, options: PictureSelectOptions = {}) {
      element.id = options.id || generateElementId('pictureselect__')
      element.setAttribute('data-role', 'pictureSelect')
      if (!pictureForm().hasStrip) return startSinglePicture(element)
      startLife(element, life => build(element, options, life))
      refresh(element)
    },
    refresh,
    clearSelectedPicture(element) {
      if (!pictureForm().hasStrip) return clearSinglePicture(element)
      const { buttonBox } = stateOf(element)
      if (buttonBox) buttonBox.style.display = 'block'
    },
  },
  { getImageFile: () => undefined },
  { setUp: 'always', destroy: false, lacks: () => (pictureForm().canRefresh ? [] : ['refresh']) },
)

const english = { takePhotoButtonLabel: 'Take photo', chooseImageButtonLabel: 'Choose photo' }

function build(element: HTMLElement, options: PictureSelectOptions, life: AbortSignal): PictureSelect {
  const { messages = english, readonly, fnUploadImage } = options
  const labels = { camera: messages.takePhotoButtonLabel, library: messages.chooseImageButtonLabel }
  const strip = div('pictureSelectImageContainer')
  const add = (source: PictureRequest['source']) =>
    takePicture(source, picture => {
      if (typeof fnUploadImage !== 'function') return
      const onSent = () => {
        thumbnail.remove()
        if (hasState(element)) refresh(element)
      }
      const isInReach = () => holderOf(thumbnail) !== null
      const { thumbnail, send } = newUnsentPicture(
        ownerOf(element, options),
        picture.content,
        uploadForm(picture),
        fnUploadImage,
        onSent,
        isInReach,
      )
      strip.append(thumbnail)
      send()
    })
  const hasButtons = readonly !== true || !pictureForm().canBeReadonly
  const buttonBox = hasButtons ? newButtonBox(element.id, labels, add) : undefined
  appendUntilLifeEnds(element, life, strip, ...(buttonBox ? [buttonBox] : []))
  life.addEventListener('abort', () => {
    // There is no other copy of these: a tap sends those that have failed.
    for (const thumbnail of strip.querySelectorAll<HTMLElement>(':scope > .unsentPicture')) thumbnail.click()
  })
  return { options, strip, buttonBox, loads: trackLoads(life) }
}

const ownerOf = (element: HTMLElement, { owner }: PictureSelectOptions) => owner ?? element

/** The widget in which a thumbnail stands, unless that has gone. */
function holderOf(thumbnail: HTMLElement): Element | null {
  const widget = thumbnail.closest('[data-role="pictureSelect"]')
  return widget && hasState(widget) ? widget : null
}

/** What the server doesn't have yet, and no other widget shows. */
const unsentFor = (element: HTMLElement) =>
  unsentPicturesOf(ownerOf(element, stateOf(element).options)).filter(it => (holderOf(it) ?? element) === element)

function refresh(element: HTMLElement): void {
  const { options, strip, loads } = stateOf(element)
  let isNewest = loads.start()
  // What stands below the strip stays where it is until the new list comes.
  strip.style.minHeight = `${strip.offsetHeight}px`
  strip.replaceChildren(...unsentFor(element))
  if (typeof options.fnGetImages !== 'function') return
  options.fnGetImages(pictures => {
    if (!isNewest()) return
    // The caller may answer once more, first from memory and then from the server.
    isNewest = loads.start()
    strip.style.minHeight = ''
    strip.replaceChildren(...unsentFor(element))
    fill(strip, pictures, options, isNewest)
  })
}

function fill(strip: HTMLElement, pictures: ImageOption[], options: PictureSelectOptions, isNewest: () => boolean) {
  const add = (picture: ImageOption) => {
    const thumbnail = newThumbnail(picture, options.fnOnClick)
    const { picture: name } = locale.msgMobileCommon.screenReader
    if (!thumbnail.alt) thumbnail.ariaLabel = format(name, pictures.indexOf(picture) + 1)
    strip.insertBefore(thumbnail, strip.querySelector(':scope > .unsentPicture'))
    return thumbnail
  }
  if (pictureForm().strip === 'sorted') pictures.sort((a, b) => placeOf(a) - placeOf(b) || 0)
  const thumbnails = pictures.map(picture => (pictureForm().strip === 'arriving' ? undefined : add(picture)))
  if (pictureForm().strip === 'given') return

  pictures.forEach((picture, index) => {
    if (!isToBeFetched(picture)) {
      thumbnails[index] ??= add(picture)
      return
    }
    fetchThumbnail(picture, options, address => {
      picture.src = address
      if (thumbnails[index]) thumbnails[index].src = address
      else if (isNewest()) add(picture)
    })
  })
}

/** Pictures without an id come first, those that are on the device alone come last. */
function placeOf({ galleryImageFileId: id }: ImageOption): number {
  return String(id).includes('_') ? Number.POSITIVE_INFINITY : Number(id) || 0
}

/** A web address is none that the page may show: the server wants to know who asks. */
function isToBeFetched({ src }: ImageOption): boolean {
  if (!src) return true
  const { refusesWebAddresses } = pictureForm()
  // Within a `data:` address these letters stand by chance.
  const isWebAddress = refusesWebAddresses ? /^(?!data:).*http/.test(src) : src.startsWith('http')
  if (!isWebAddress) return false
  const complaint = 'Deprecated use of param imageOptions.src as url content.'
  if (refusesWebAddresses) throw new Error(complaint)
  console.warn(complaint)
  return true
}

function fetchThumbnail(
  { galleryImageFileId, src }: ImageOption,
  { offlineSupport }: PictureSelectOptions,
  onAddress: (address: string) => void,
): void {
  const sources = chooseDataSources(offlineSupport === true && pictureForm().worksOffline && !src)
  sources.galleryImageFile.thumbnail.data.get(
    galleryImageFileId!,
    undefined,
    // A device without a network may never have had it.
    answer => answer && onAddress(imageDataUrl(answer)),
    { onAnyError: failed => console.error('error: ', failed) },
  )
}

function newThumbnail(picture: ImageOption, onClick: PictureSelectOptions['fnOnClick']): HTMLImageElement {
  const thumbnail = document.createElement('img')
  thumbnail.className = 'pictureSelectThumbnail'
  for (const [name, value] of Object.entries(picture)) {
    // The record may come from a server: no code of its own comes with it.
    if (value != null && !/^on/i.test(name)) thumbnail.setAttribute(name, String(value))
  }
  if (typeof onClick !== 'function') return thumbnail
  makePressable(thumbnail)
  thumbnail.addEventListener('click', event => {
    event.preventDefault()
    onClick(event, picture)
  })
  return thumbnail
}
