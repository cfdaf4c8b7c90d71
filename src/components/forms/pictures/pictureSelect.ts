/**
 * The pictures of a record as a strip of thumbnails, and two buttons to add new ones. The page provides the list of
 * pictures, uploads new ones and handles taps on thumbnails. New pictures stay in the strip until they are uploaded,
 * because the phone keeps no copy of them.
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
import { div, type Options } from '../../elements.ts'
import { makePressable } from '../../pressable.ts'
import { appendUntilLifetimeEnds } from '../appendUntilLifetimeEnds.ts'
import { newButtonBox } from './pictureButtons.ts'
import { pictureForm } from './pictureForm.ts'
import { clearSinglePicture, setUpSinglePicture } from './singlePicture.ts'
import { type NewPicture, newUploadForm, takePicture } from './takePicture.ts'
import { newUnsentPicture, unsentPicturesOf } from './unsentPicture.ts'

/** A picture of the strip. All its fields become attributes of the thumbnail. */
export interface ImageOption {
  /**
   * Missing or 0 if the picture isn't in the gallery. An id with "_" belongs to a picture that is only on the device.
   */
  galleryImageFileId?: Id | null | undefined
  documentFileId?: Id | null | undefined
  /** The address of the thumbnail. If it is missing, the strip loads the thumbnail and stores its address here. */
  src?: string | null | undefined
  [attribute: string]: unknown
}

export type PictureSelectOptions = Options<{
  id: string
  fnGetImages(callback: (pictures: ImageOption[]) => void): void
  fnUploadImage(form: FormData, onSuccess: () => void, onError: (error?: unknown) => void): void
  fnOnClick(event: MouseEvent, picture: ImageOption): void
  /** The labels of the buttons. The default is English. */
  messages: Options<{ takePhotoButtonLabel: string; chooseImageButtonLabel: string; deleteImageButtonLabel: string }>
  /** Whether thumbnails can be loaded from the device if there is no network. */
  offlineSupport: boolean
  /** Whether the buttons for new pictures are left out. */
  readonly: boolean
  /**
   * A name for the record that the pictures belong to. If another picture select replaces this one, it takes over the
   * pictures of the same owner that aren't uploaded yet.
   */
  owner: string
}>

interface PictureSelectState {
  options: PictureSelectOptions
  strip: HTMLElement
  buttonBox: HTMLElement | undefined
  /** Tracks the calls of `refresh`, each of which requests a new list of pictures from the page. */
  refreshes: LoadTracker
  /** Tracks the lists: a page can call back twice for one refresh, first with cached pictures. */
  lists: LoadTracker
}

const { startLifetime, stateOf, hasState } = componentState<PictureSelectState>('pictureSelect')

export const pictureSelect = registerComponent(
  'pictureSelect',
  {
    init(element, options: PictureSelectOptions = {}) {
      element.id = options.id || generateElementId('pictureselect__')
      element.setAttribute('data-role', 'pictureSelect')
      if (!pictureForm().hasStrip) {
        setUpSinglePicture(element)
        return
      }
      startLifetime(element, signal => buildPictureSelect(element, options, signal))
      refresh(element)
    },
    refresh,
    clearSelectedPicture(element) {
      if (!pictureForm().hasStrip) {
        clearSinglePicture(element)
        return
      }
      const { buttonBox } = stateOf(element)
      if (buttonBox) buttonBox.style.display = 'block'
    },
  },
  { getImageFile: () => undefined },
  { setUp: 'always', destroy: false, missingMethods: () => (pictureForm().canRefresh ? [] : ['refresh']) },
)

const defaultMessages = { takePhotoButtonLabel: 'Take photo', chooseImageButtonLabel: 'Choose photo' }

function buildPictureSelect(
  element: HTMLElement,
  options: PictureSelectOptions,
  signal: AbortSignal,
): PictureSelectState {
  const strip = div('pictureSelectImageContainer')
  appendUntilLifetimeEnds(element, signal, strip)

  const { messages = defaultMessages, readonly } = options
  const isReadonly = readonly === true && pictureForm().canBeReadonly
  let buttonBox: HTMLElement | undefined
  if (!isReadonly) {
    const labels = { camera: messages.takePhotoButtonLabel, library: messages.chooseImageButtonLabel }
    const onPicture = (picture: NewPicture) => addNewPicture(element, strip, options, picture)
    buttonBox = newButtonBox(element.id, labels, source => takePicture(source, onPicture))
    appendUntilLifetimeEnds(element, signal, buttonBox)
  }
  signal.addEventListener('abort', () => retryFailedUploads(strip))
  return { options, strip, buttonBox, refreshes: trackLoads(signal), lists: trackLoads(signal) }
}

/** Shows a new picture at the end of the strip, and uploads it. */
function addNewPicture(
  element: HTMLElement,
  strip: HTMLElement,
  options: PictureSelectOptions,
  picture: NewPicture,
): void {
  const { fnUploadImage } = options
  if (typeof fnUploadImage !== 'function') return
  const { thumbnail, startUpload } = newUnsentPicture({
    owner: ownerOf(element, options),
    content: picture.content,
    form: newUploadForm(picture),
    upload: fnUploadImage,
    onUploaded() {
      thumbnail.remove()
      if (hasState(element)) refresh(element)
    },
    canUserRetry: () => findPictureSelect(thumbnail) !== null,
  })
  strip.append(thumbnail)
  startUpload()
}

/** Called when the strip is removed: a click on the thumbnail of a failed upload repeats the upload. */
function retryFailedUploads(strip: HTMLElement): void {
  for (const thumbnail of strip.querySelectorAll<HTMLElement>(':scope > .unsentPicture')) thumbnail.click()
}

const ownerOf = (element: HTMLElement, { owner }: PictureSelectOptions) => owner ?? element

/** Returns the picture select that shows the thumbnail, or null if there is none any more. */
function findPictureSelect(thumbnail: HTMLElement): Element | null {
  const element = thumbnail.closest('[data-role="pictureSelect"]')
  return element && hasState(element) ? element : null
}

/** Returns the thumbnails of the owner's unsent pictures, except those that another picture select shows. */
function unsentThumbnailsFor(element: HTMLElement): HTMLElement[] {
  const owner = ownerOf(element, stateOf(element).options)
  return unsentPicturesOf(owner).filter(thumbnail => {
    const currentPictureSelect = findPictureSelect(thumbnail)
    return currentPictureSelect === null || currentPictureSelect === element
  })
}

function refresh(element: HTMLElement): void {
  const { options, strip, refreshes, lists } = stateOf(element)
  const isLatestRefresh = refreshes.start()
  lists.ignoreAll()
  // Keeps the height of the strip, so that the content below it doesn't move until the new list arrives.
  strip.style.minHeight = `${strip.offsetHeight}px`
  strip.replaceChildren(...unsentThumbnailsFor(element))
  if (typeof options.fnGetImages !== 'function') return

  options.fnGetImages(pictures => {
    if (!isLatestRefresh()) return
    const isLatestList = lists.start()
    strip.style.minHeight = ''
    strip.replaceChildren(...unsentThumbnailsFor(element))
    fillStrip(strip, pictures, options, isLatestList)
  })
}

function fillStrip(
  strip: HTMLElement,
  pictures: ImageOption[],
  options: PictureSelectOptions,
  isLatestList: () => boolean,
): void {
  const { thumbnailOrder } = pictureForm()
  if (thumbnailOrder === 'byArrival') {
    addThumbnailsOnArrival(strip, pictures, options, isLatestList)
    return
  }
  if (thumbnailOrder === 'byId') pictures.sort((a, b) => sortKeyOf(a) - sortKeyOf(b) || 0)
  addThumbnailsInOrder(strip, pictures, options)
}

/** Pictures without an id come first. Those that are only on the device have an id with "_", and come last. */
function sortKeyOf({ galleryImageFileId }: ImageOption): number {
  const isOnlyOnDevice = String(galleryImageFileId).includes('_')
  return isOnlyOnDevice ? Number.POSITIVE_INFINITY : Number(galleryImageFileId) || 0
}

/** Adds all thumbnails immediately. Those that have to be loaded are empty until then. */
function addThumbnailsInOrder(strip: HTMLElement, pictures: ImageOption[], options: PictureSelectOptions): void {
  const thumbnails = pictures.map((picture, index) => newThumbnail(picture, index + 1, options.fnOnClick))
  for (const thumbnail of thumbnails) insertThumbnail(strip, thumbnail)
  pictures.forEach((picture, index) => {
    if (!hasToBeLoaded(picture)) return
    fetchThumbnail(picture, options, address => {
      picture.src = address
      thumbnails[index]!.src = address
    })
  })
}

function addThumbnailsOnArrival(
  strip: HTMLElement,
  pictures: ImageOption[],
  options: PictureSelectOptions,
  isLatestList: () => boolean,
): void {
  pictures.forEach((picture, index) => {
    const addThumbnail = () => insertThumbnail(strip, newThumbnail(picture, index + 1, options.fnOnClick))
    if (!hasToBeLoaded(picture)) {
      addThumbnail()
      return
    }
    fetchThumbnail(picture, options, address => {
      picture.src = address
      if (isLatestList()) addThumbnail()
    })
  })
}

/** Inserts a thumbnail before the pictures that aren't uploaded yet. */
function insertThumbnail(strip: HTMLElement, thumbnail: HTMLElement): void {
  strip.insertBefore(thumbnail, strip.querySelector(':scope > .unsentPicture'))
}

/** Whether the thumbnail has to be loaded by its id, because the picture has no address or one that can't be shown. */
function hasToBeLoaded({ src }: ImageOption): boolean {
  const { loadsThumbnails, webAddress, rejectsWebAddresses } = pictureForm()
  if (!loadsThumbnails) return false
  if (!src) return true
  if (!webAddress.test(src)) return false
  const message = 'Deprecated use of param imageOptions.src as url content.'
  if (rejectsWebAddresses) throw new Error(message)
  console.warn(message)
  return true
}

function fetchThumbnail(
  { galleryImageFileId, src }: ImageOption,
  { offlineSupport }: PictureSelectOptions,
  onAddress: (address: string) => void,
): void {
  const usesOfflineData = offlineSupport === true && pictureForm().supportsOffline && !src
  const onSuccess = (response: string | undefined) => {
    // The response is empty if there is no network and the device hasn't stored the thumbnail.
    if (response) onAddress(imageDataUrl(response))
  }
  const onAnyError = (failure: unknown) => console.error('error: ', failure)
  const { thumbnail } = chooseDataSources(usesOfflineData).galleryImageFile
  thumbnail.data.get(galleryImageFileId!, undefined, onSuccess, { onAnyError })
}

function newThumbnail(
  picture: ImageOption,
  pictureNumber: number,
  onClick: PictureSelectOptions['fnOnClick'],
): HTMLImageElement {
  const thumbnail = document.createElement('img')
  thumbnail.className = 'pictureSelectThumbnail'
  for (const [name, value] of Object.entries(picture)) {
    // The fields may come from a server, which must not add event handlers such as `onerror`.
    const isEventHandler = /^on/i.test(name)
    if (value != null && !isEventHandler) thumbnail.setAttribute(name, String(value))
  }
  if (!thumbnail.alt) thumbnail.ariaLabel = format(locale.msgMobileCommon.screenReader.picture, pictureNumber)
  if (typeof onClick !== 'function') return thumbnail
  makePressable(thumbnail)
  thumbnail.addEventListener('click', event => {
    event.preventDefault()
    onClick(event, picture)
  })
  return thumbnail
}
