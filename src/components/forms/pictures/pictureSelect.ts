/**
 * Shows the pictures of a record as a strip of thumbnails, with two buttons for adding pictures. The page that uses the
 * component provides the list of pictures, uploads new pictures, and handles taps on thumbnails. New pictures stay in
 * the strip until they are uploaded, because the phone keeps no copy of them.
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
import { type Load, type LoadTracker, trackLoads } from '../../../core/trackLoads.ts'
import { div, type Options } from '../../elements.ts'
import { makePressable } from '../../pressable.ts'
import { appendUntilAborted } from '../appendUntilAborted.ts'
import { pictureBehaviour } from './pictureBehaviour.ts'
import { newButtonBox } from './pictureButtons.ts'
import { clearSinglePicture, setUpSinglePicture } from './singlePicture.ts'
import { type NewPicture, newUploadForm, takePicture } from './takePicture.ts'
import { newUnsentPicture, unsentPicturesOf } from './unsentPicture.ts'

/** A picture in the strip. Its fields become attributes of the thumbnail. */
export interface ImageOption {
  /**
   * The id of the picture in the gallery. It is missing or 0 if the picture isn't there, and contains "_" if the
   * picture is only on the device.
   */
  galleryImageFileId?: Id | null | undefined
  documentFileId?: Id | null | undefined
  /** The URL of the thumbnail. If it is missing, the thumbnail is loaded by its id, and its URL is stored here. */
  src?: string | null | undefined
  [attribute: string]: unknown
}

export type PictureSelectOptions = Options<{
  id: string
  fnGetImages(callback: (pictures: ImageOption[]) => void): void
  fnUploadImage(form: FormData, onSuccess: () => void, onError: (error?: unknown) => void): void
  fnOnClick(event: MouseEvent, picture: ImageOption): void
  /** The labels of the buttons: by default, in English. */
  messages: Options<{ takePhotoButtonLabel: string; chooseImageButtonLabel: string; deleteImageButtonLabel: string }>
  /** Whether thumbnails that are stored on the device are used if there is no network. */
  offlineSupport: boolean
  /** Whether the buttons for adding pictures are left out. */
  readonly: boolean
  /**
   * A name for the record that the pictures belong to. If this picture select is replaced by a new one with the same
   * `owner`, the new one shows the pictures that aren't uploaded yet.
   */
  owner: string
}>

interface PictureSelectState {
  options: PictureSelectOptions
  strip: HTMLElement
  buttonBox: HTMLElement | undefined
  /** Detects outdated lists of pictures. Each call of `refresh` loads a new list. */
  listLoads: LoadTracker
  /**
   * Detects outdated thumbnails. `fnGetImages` can provide two lists, for example a cached one first. When the second
   * list arrives, thumbnails of the first one may still be loading.
   */
  thumbnailLoads: LoadTracker
}

const { initState, stateOf, hasState } = componentState<PictureSelectState>('pictureSelect')

export const pictureSelect = registerComponent(
  'pictureSelect',
  {
    init(element, options: PictureSelectOptions = {}) {
      element.id = options.id || generateElementId('pictureselect__')
      element.setAttribute('data-role', 'pictureSelect')
      if (!pictureBehaviour().showsStrip) {
        setUpSinglePicture(element)
        return
      }
      initState(element, signal => buildPictureSelect(element, options, signal))
      refresh(element)
    },
    refresh,
    clearSelectedPicture(element) {
      if (!pictureBehaviour().showsStrip) {
        clearSinglePicture(element)
        return
      }
      const { buttonBox } = stateOf(element)
      if (buttonBox) buttonBox.style.display = 'block'
    },
  },
  { getImageFile: () => undefined },
  { runInit: 'always', destroy: false, missingMethods: () => (pictureBehaviour().canRefresh ? [] : ['refresh']) },
)

const defaultMessages = { takePhotoButtonLabel: 'Take photo', chooseImageButtonLabel: 'Choose photo' }

function buildPictureSelect(
  element: HTMLElement,
  options: PictureSelectOptions,
  signal: AbortSignal,
): PictureSelectState {
  const strip = div('pictureSelectImageContainer')
  appendUntilAborted(element, signal, strip)

  const isReadonly = options.readonly === true && pictureBehaviour().canBeReadonly
  const buttonBox = isReadonly ? undefined : newPictureButtons(element, strip, options)
  if (buttonBox) appendUntilAborted(element, signal, buttonBox)
  signal.addEventListener('abort', () => retryFailedUploadsOnceMore(strip))
  return { options, strip, buttonBox, listLoads: trackLoads(signal), thumbnailLoads: trackLoads(signal) }
}

function newPictureButtons(element: HTMLElement, strip: HTMLElement, options: PictureSelectOptions): HTMLElement {
  const { messages = defaultMessages } = options
  const labels = { camera: messages.takePhotoButtonLabel, library: messages.chooseImageButtonLabel }
  const onPicture = (picture: NewPicture) => addNewPicture(element, strip, options, picture)
  return newButtonBox(element.id, labels, source => takePicture(source, onPicture))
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

/**
 * Repeats all failed uploads when the strip is removed, because the user can no longer do that. A click on a thumbnail
 * repeats its upload if it has failed.
 */
function retryFailedUploadsOnceMore(strip: HTMLElement): void {
  for (const thumbnail of strip.querySelectorAll<HTMLElement>(':scope > .unsentPicture')) thumbnail.click()
}

const ownerOf = (element: HTMLElement, { owner }: PictureSelectOptions) => owner ?? element

/** Returns the picture select that contains the thumbnail, or null if the thumbnail is no longer in one. */
function findPictureSelect(thumbnail: HTMLElement): Element | null {
  const element = thumbnail.closest('[data-role="pictureSelect"]')
  return element && hasState(element) ? element : null
}

/**
 * Returns the thumbnails of pictures that aren't uploaded yet and have the same owner as this picture select. Leaves
 * out thumbnails that are currently in another picture select.
 */
function unsentThumbnailsFor(element: HTMLElement): HTMLElement[] {
  const owner = ownerOf(element, stateOf(element).options)
  return unsentPicturesOf(owner).filter(thumbnail => {
    const currentPictureSelect = findPictureSelect(thumbnail)
    return currentPictureSelect === null || currentPictureSelect === element
  })
}

function refresh(element: HTMLElement): void {
  const { options, strip, listLoads, thumbnailLoads } = stateOf(element)
  const listLoad = listLoads.start()
  thumbnailLoads.ignoreAll()
  // The strip keeps its height until the new list arrives, so that the content below the strip doesn't move.
  strip.style.minHeight = `${strip.offsetHeight}px`
  strip.replaceChildren(...unsentThumbnailsFor(element))
  if (typeof options.fnGetImages !== 'function') return
  options.fnGetImages(pictures => {
    if (!listLoad.isOutdated) showPictures(element, pictures)
  })
}

/** Shows the pictures, and after them those that aren't uploaded yet. */
function showPictures(element: HTMLElement, pictures: ImageOption[]): void {
  const { options, strip, thumbnailLoads } = stateOf(element)
  const thumbnailLoad = thumbnailLoads.start()
  strip.style.minHeight = ''
  strip.replaceChildren(...unsentThumbnailsFor(element))
  const { thumbnailOrder } = pictureBehaviour()
  if (thumbnailOrder === 'asLoaded') {
    addThumbnailsWhenLoaded(strip, pictures, options, thumbnailLoad)
    return
  }
  if (thumbnailOrder === 'byId') pictures.sort(comparePictureIds)
  addThumbnailsInOrder(strip, pictures, options)
}

function comparePictureIds(pictureA: ImageOption, pictureB: ImageOption): number {
  const keyA = sortKeyOf(pictureA)
  const keyB = sortKeyOf(pictureB)
  // The difference of two infinite keys would be NaN.
  return keyA === keyB ? 0 : keyA - keyB
}

/** Returns a number that sorts pictures without an id first, and pictures that are only on the device last. */
function sortKeyOf({ galleryImageFileId }: ImageOption): number {
  const isOnlyOnDevice = String(galleryImageFileId).includes('_')
  return isOnlyOnDevice ? Number.POSITIVE_INFINITY : Number(galleryImageFileId) || 0
}

/** Adds all thumbnails immediately. Some of them are empty until their pictures are loaded. */
function addThumbnailsInOrder(strip: HTMLElement, pictures: ImageOption[], options: PictureSelectOptions): void {
  const thumbnails = pictures.map((picture, index) => newThumbnail(picture, index + 1, options.fnOnClick))
  for (const thumbnail of thumbnails) insertThumbnail(strip, thumbnail)
  pictures.forEach((picture, index) => {
    if (!needsLoading(picture)) return
    loadThumbnail(picture, options, url => {
      thumbnails[index]!.src = url
    })
  })
}

/** The thumbnails appear in the order in which they are loaded, which can differ from the order of `pictures`. */
function addThumbnailsWhenLoaded(
  strip: HTMLElement,
  pictures: ImageOption[],
  options: PictureSelectOptions,
  thumbnailLoad: Load,
): void {
  pictures.forEach((picture, index) => {
    const addThumbnail = () => insertThumbnail(strip, newThumbnail(picture, index + 1, options.fnOnClick))
    if (!needsLoading(picture)) {
      addThumbnail()
      return
    }
    loadThumbnail(picture, options, () => {
      if (!thumbnailLoad.isOutdated) addThumbnail()
    })
  })
}

/** Pictures that aren't uploaded yet remain at the end of the strip. */
function insertThumbnail(strip: HTMLElement, thumbnail: HTMLElement): void {
  strip.insertBefore(thumbnail, strip.querySelector(':scope > .unsentPicture'))
}

/**
 * Whether the thumbnail must be loaded by the id of the picture. This is also done if the picture has a web URL: an
 * `<img>` can't load it, because the server requires headers that identify the user.
 */
function needsLoading({ src }: ImageOption): boolean {
  const { loadsThumbnails, webUrlPattern } = pictureBehaviour()
  if (!loadsThumbnails) return false
  const hasWebUrl = Boolean(src) && webUrlPattern.test(src!)
  if (hasWebUrl) reportWebUrl()
  return !src || hasWebUrl
}

/** Throws an error or logs a warning, depending on the framework version. */
function reportWebUrl(): void {
  const message = 'Deprecated use of param imageOptions.src as url content.'
  if (pictureBehaviour().rejectsWebUrls) throw new Error(message)
  console.warn(message)
}

/** Loads the thumbnail and stores its URL in the picture's record. */
function loadThumbnail(
  picture: ImageOption,
  { offlineSupport }: PictureSelectOptions,
  onLoaded: (url: string) => void,
): void {
  const usesOfflineData = offlineSupport === true && pictureBehaviour().supportsOffline && !picture.src
  const onSuccess = (response: string | undefined) => {
    // The response is empty if there is no network and the device hasn't stored the thumbnail.
    if (!response) return
    const url = imageDataUrl(response)
    picture.src = url
    onLoaded(url)
  }
  const onAnyError = (failure: unknown) => console.error('error: ', failure)
  const { thumbnail } = chooseDataSources(usesOfflineData).galleryImageFile
  thumbnail.data.get(picture.galleryImageFileId!, undefined, onSuccess, { onAnyError })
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
