/** The strip with the pictures of an errand. The user can add pictures, and open each one in the picture viewer. */

import { dataSources } from '../catalogue/dataSources.ts'
import type { DocumentFile, ErrandDataInfo } from '../catalogue/records.ts'
import { callServer, fetchList } from '../catalogue/serverCalls.ts'
import { div, newElementWithRole } from '../components/elements.ts'
import { openGalleryImageViewer } from '../components/forms/pictures/pageGalleryImageViewer.ts'
import { type ImageOption, pictureSelect } from '../components/forms/pictures/pictureSelect.ts'
import { unsentPicturesOf } from '../components/forms/pictures/unsentPicture.ts'
import { removeLoadFailure, setLoadFailure } from '../components/loadFailure.ts'
import { componentState } from '../core/componentState.ts'
import { mapResult, type Result } from '../core/deferred.ts'
import { listen, raise } from '../core/events.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { sameId } from '../core/ids.ts'
import { locale } from '../core/locale.ts'
import { retryIfLost, slowServerTime } from '../core/lostResponses.ts'
import { errandDataUtils } from './errandData.ts'
import { refreshDocuments } from './errandDocuments.ts'
import { errandStateOf } from './errandState.ts'
import { screenBehaviour } from './screenBehaviour.ts'

interface PictureController {
  getErrandContent(): HTMLElement | null | undefined
  getPictureButtonsContent(): HTMLElement | null | undefined
}

declare module '../core/events.ts' {
  interface Events {
    /** Raised on the document when an errand's pictures have changed. All strips of the errand listen to it. */
    errandPicturesChanged: { errandId: number }
  }
}

/** The name under which an errand's pictures are kept until they are uploaded. */
export const picturesOwner = (errandId: number) => `errand ${errandId}`

const pictureListeners = componentState<void>('errandPictures')

export function initPictureButton<Self extends PictureController>(this: Self, errand: ErrandDataInfo): Self {
  const card = this.getErrandContent()!
  const strip = newElementWithRole('pictureSelect')
  const stripWithSeparator = div('pictureButtons', document.createElement('hr'), strip)
  this.getPictureButtonsContent()?.append(stripWithSeparator)
  initStrip(strip, errand, card)
  pictureListeners.initState(strip, signal => {
    refreshStripOnChanges(strip, errand, signal)
    showUnsentPicturesAfterReload(errand, signal)
  })
  return this
}

function initStrip(strip: HTMLElement, errand: ErrandDataInfo, card: HTMLElement): void {
  const wrapper = strip.parentElement!
  const { takePhotoButtonLabel, chooseImageButtonLabel, deleteImageButtonLabel } = locale.msgMobileCommon.errand
  pictureSelect(strip, 'init', {
    owner: picturesOwner(errand.id),
    messages: { takePhotoButtonLabel, chooseImageButtonLabel, deleteImageButtonLabel },
    fnGetImages: showPictures => loadPictures(errand, wrapper, showPictures),
    fnUploadImage: (form, onSuccess, onError) => uploadPicture(errand, strip, form, onSuccess, onError),
    fnOnClick: (_event, picture) => openPicture(errand, card, picture),
  })
}

/** Whether the server stores pictures as documents of the errand. They are then listed among its documents, too. */
const usesDocumentFiles = () => screenBehaviour().pictures === 'documentFiles'

const raisePicturesChanged = ({ id }: ErrandDataInfo) => raise(document, 'errandPicturesChanged', { errandId: id })

function refreshStripOnChanges(strip: HTMLElement, errand: ErrandDataInfo, signal: AbortSignal): void {
  const onPicturesChanged = ({ detail }: CustomEvent<{ errandId: number }>) => {
    if (sameId(detail.errandId, errand.id)) pictureSelect(strip, 'refresh')
  }
  listen(document, 'errandPicturesChanged', onPicturesChanged, { signal })
}

/**
 * When the errand is reloaded, a new strip of pictures replaces the old one, and the old strip's `signal` is aborted.
 * This function then makes the new strip show the pictures that aren't uploaded yet.
 */
function showUnsentPicturesAfterReload(errand: ErrandDataInfo, signal: AbortSignal): void {
  signal.addEventListener('abort', () => {
    const hasUnsentPictures = unsentPicturesOf(picturesOwner(errand.id)).length > 0
    if (hasUnsentPictures) raisePicturesChanged(errand)
  })
}

function loadPictures(
  errand: ErrandDataInfo,
  wrapper: HTMLElement,
  showPictures: (pictures: ImageOption[]) => void,
): void {
  fetchPictures(errand.id).done(
    pictures => {
      removeLoadFailure(wrapper)
      showPictures(pictures)
    },
    () => setLoadFailure(wrapper, () => loadPictures(errand, wrapper, showPictures)),
  )
}

function fetchPictures(errandId: number): Result<ImageOption[], FailedResponse> {
  const { documentFiles, galleryImageFiles } = dataSources.errand
  if (usesDocumentFiles()) {
    const documents = fetchList(documentFiles.get, errandId, { includeGalleryImageFile: true })
    return mapResult(documents, toPictures)
  }
  return mapResult(fetchList(galleryImageFiles.get, errandId, undefined), images =>
    images.map(({ id }) => ({ galleryImageFileId: id })),
  )
}

function toPictures(documents: DocumentFile[]): ImageOption[] {
  const pictures = documents.filter(({ galleryImageFileId }) => galleryImageFileId != null)
  return pictures.map(({ id, galleryImageFileId }) => ({ galleryImageFileId, documentFileId: id }))
}

/**
 * Uploads a picture from the strip. If the errand is reloaded in the meantime, the new strip shows the picture.
 * `removeUnsentPicture` removes the picture from those that aren't uploaded yet. `offerRetry` lets the user upload it
 * again.
 */
function uploadPicture(
  errand: ErrandDataInfo,
  strip: HTMLElement,
  form: FormData,
  removeUnsentPicture: () => void,
  offerRetry: (failed: FailedResponse) => void,
): void {
  const onUploaded = () => {
    if (usesDocumentFiles()) refreshDocuments(errand)
    removeUnsentPicture()
    const wasStripReplaced = !strip.isConnected
    if (wasStripReplaced) raisePicturesChanged(errand)
  }
  const onFailure = (failed: FailedResponse) => {
    const errandState = errandStateOf(errand.id)
    errandState.runIfDeleted(removeUnsentPicture)
    errandState.runUnlessDeleted(() => offerRetry(failed))
  }
  sendPicture(errand.id, form).done(onUploaded, onFailure)
}

/** Sends a picture to the server. If the request was lost, sends it again. */
function sendPicture(errandId: number, form: FormData): Result<unknown, FailedResponse> {
  const { documentFile, documentFiles, galleryImageFile, galleryImageFiles } = dataSources.errand
  const upload = usesDocumentFiles() ? documentFile.upload : galleryImageFile.upload
  const fetchFiles = (): Result<{ name: string }[], FailedResponse> =>
    usesDocumentFiles()
      ? fetchList(documentFiles.get, errandId, undefined)
      : fetchList(galleryImageFiles.get, errandId, undefined)
  // Each picture has a unique name, so the name shows whether the server has stored the picture.
  const isUploaded = (files: { name: string }[]) => files.some(({ name }) => name === form.get('fileName'))
  return retryIfLost(() => callServer(upload, errandId, form), fetchFiles, isUploaded, slowServerTime)
}

function openPicture(errand: ErrandDataInfo, card: HTMLElement, picture: ImageOption): void {
  const { galleryImageFileId, documentFileId } = picture
  if (galleryImageFileId == null) return
  const openViewer = (isInspection: boolean) => {
    if (usesDocumentFiles()) openGalleryImageViewer(galleryImageFileId, documentFileId, isInspection)
    else openGalleryImageViewer(galleryImageFileId, isInspection)
    refreshWhenPictureIsDeleted(errand)
  }
  if (screenBehaviour().tagsInspections) {
    errandDataUtils.getErrandType(card).done(({ isInspectionType }) => openViewer(isInspectionType === true))
  } else {
    openViewer(false)
  }
}

/** Removes the listener that was added when the last picture was opened. */
let listenerController = new AbortController()

function refreshWhenPictureIsDeleted(errand: ErrandDataInfo): void {
  listenerController.abort()
  listenerController = new AbortController()
  const onPictureDeleted = () => {
    raisePicturesChanged(errand)
    if (usesDocumentFiles()) refreshDocuments(errand)
  }
  const container = document.getElementById('mainPageContainer')
  if (container) listen(container, 'galleryImageDeleted', onPictureDeleted, { signal: listenerController.signal })
}
