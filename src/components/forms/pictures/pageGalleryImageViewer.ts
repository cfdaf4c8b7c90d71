/**
 * A page that shows one picture large. Users can zoom and rotate the picture, describe and tag it, and download or
 * delete it. Organisations put the markup of this page into their own HTML files, so its ids must not change. Our
 * examples and tests use the markup in `pageGalleryImageViewer.html`.
 */
import './pageGalleryImageViewer.css'
import { dataSources } from '../../../catalogue/dataSources.ts'
import type { GalleryImageFile } from '../../../catalogue/records.ts'
import { callServer, fetchContent } from '../../../catalogue/serverCalls.ts'
import { flagInitialized, isInitialized, registerComponent } from '../../../core/component.ts'
import { componentState } from '../../../core/componentState.ts'
import { raise } from '../../../core/events.ts'
import { format } from '../../../core/format/text.ts'
import { framework } from '../../../core/framework.ts'
import type { Id } from '../../../core/ids.ts'
import { imageDataUrl } from '../../../core/imageDataUrl.ts'
import { locale } from '../../../core/locale.ts'
import { nullIfNotFound, retryIfLost } from '../../../core/lostResponses.ts'
import { behaviourAt } from '../../../core/versions.ts'
import { emptyElement, setContent } from '../../elements.ts'
import { activatePage } from '../../frame/activatePage.ts'
import { pageContainer } from '../../frame/pageContainer.ts'
import { newSpinner } from '../../frame/spinner.ts'
import { newLoadFailure } from '../../loadFailure.ts'
import { showErrorPopup } from '../../overlays/errorPopup.ts'
import { openDocument } from '../../overlays/openDocument.ts'
import { findCurrentPage } from '../../overlays/windows.ts'
import { addDescriptionField, addTagSelect } from './galleryImageTexts.ts'
import { addZoomablePicture } from './galleryPicture.ts'

declare module '../../../core/events.ts' {
  interface Events {
    /** Raised on the main page container when the user has deleted a picture of the gallery. */
    galleryImageDeleted: { id: Id }
  }
}

export interface ViewerOptions {
  /** Whether the buttons and fields are hidden. Supported since framework 2.5. */
  readonly?: boolean
}

/** The arguments of `open` before framework 2.2. */
type GalleryImageArguments = [galleryImageFileId: Id, showInspectionTagSelector?: boolean]

/** The arguments of `open` since framework 2.2. */
type DocumentFileArguments = [
  galleryImageFileId: Id,
  documentFileId?: Id | null | undefined,
  showInspectionTagSelector?: boolean,
  options?: ViewerOptions | null,
]

export type PictureArguments = GalleryImageArguments | DocumentFileArguments

interface ViewerBehaviour {
  /**
   * The type of file that contains a picture's name and description. The delete button deletes this file, and the
   * picture with it.
   */
  fileType: 'galleryImageFile' | 'documentFile'
  /** Whether the second argument of `open` is the id of a document file. */
  acceptsDocumentFileId: boolean
  canDownload: boolean
  supportsTags: boolean
  supportsReadonly: boolean
}

const viewerBehaviour = () =>
  behaviourAt<ViewerBehaviour>(
    {
      '1.35': {
        fileType: 'galleryImageFile',
        acceptsDocumentFileId: false,
        canDownload: false,
        supportsTags: false,
        supportsReadonly: false,
      },
      '1.38': { supportsTags: true },
      '2.2': { fileType: 'documentFile', acceptsDocumentFileId: true, canDownload: true },
      '2.5': { supportsReadonly: true },
    },
    framework,
  )

interface Picture {
  /** The id of the picture in the gallery. */
  pictureId: Id
  /**
   * The id of the server's record with the name and description of the picture. Without this id, the page only shows
   * the picture itself.
   */
  fileId: Id | null | undefined
  hasTagSelect: boolean
}

const { initState: initPicture, stateOf: pictureOf } = componentState<Picture>('pageGalleryImageViewer')
/**
 * Provides a signal that is aborted when the page shows another picture. Late responses for the previous picture are
 * then ignored.
 */
const { initState: initPageContent } = componentState<void>('galleryImageFilling')

const byId = (id: string) => document.getElementById(id)

/** Finds an element in the viewer's header, which is outside the document while another page is shown. */
function findInHeader(page: HTMLElement, id: string): HTMLElement | null {
  const headers = pageContainer(page.parentElement, 'getStoredPageHeaders')
  const header = headers?.[page.getAttribute('data-header') ?? '']
  return header?.querySelector<HTMLElement>(`#${id}`) ?? null
}

const titleElementOf = (page: HTMLElement) => findInHeader(page, 'galleryImageViewerPageHeaderValue')
const getTitle = (page: HTMLElement) => titleElementOf(page)?.textContent ?? ''
const fileOperations = () => dataSources[viewerBehaviour().fileType]

export const pageGalleryImageViewer = registerComponent(
  'pageGalleryImageViewer',
  {
    /** Sets the page up. A second call only changes whether the page is read-only. */
    init(page, options?: ViewerOptions) {
      setReadonly(page, options)
      // The component `page` has already flagged the page as initialised, so the viewer uses its own flag.
      if (isInitialized(page, 'pageSelection')) console.warn('Skips initializing an initialized object.')
      else flagInitialized(page, 'pageSelection')
    },
    open(page, ...args: PictureArguments) {
      leaveDescriptionField()
      const { picture, options } = readArguments(args)
      initPicture(page, () => picture)
      setReadonly(page, options)
      refresh(page)
    },
    refresh,
  },
  {},
  { runInit: 'always' },
)

function readArguments(args: PictureArguments): { picture: Picture; options?: ViewerOptions | null | undefined } {
  if (viewerBehaviour().acceptsDocumentFileId) {
    const [pictureId, fileId, hasTagSelect, options] = args as DocumentFileArguments
    return { picture: { pictureId, fileId, hasTagSelect: hasTagSelect === true }, options }
  }
  const [pictureId, hasTagSelect] = args as GalleryImageArguments
  return { picture: { pictureId, fileId: pictureId, hasTagSelect: hasTagSelect === true } }
}

export function openGalleryImageViewer(...args: PictureArguments): void {
  activatePage('pageGalleryImageViewer')
  pageGalleryImageViewer(byId('pageGalleryImageViewer'), 'open', ...args)
}

function setReadonly(page: HTMLElement, options?: ViewerOptions | null): void {
  if (!viewerBehaviour().supportsReadonly) return
  if (options?.readonly) page.setAttribute('readonly', 'readonly')
  else page.removeAttribute('readonly')
}

/** Takes the focus out of the field for the description. This makes the field save the typed text. */
function leaveDescriptionField(): void {
  const focusedElement = document.activeElement as HTMLElement | null
  if (focusedElement?.closest('#galleryImageDescription')) focusedElement.blur()
}

/** Loads the picture and its texts, and shows them in place of the page's earlier content. */
function refresh(page: HTMLElement): void {
  leaveDescriptionField()
  clearPage(page)
  const { pictureId, fileId, hasTagSelect } = pictureOf(page)
  initPageContent(page, signal => {
    if (fileId != null) showNameAndDescription(page, fileId, signal)
    if (fileId != null && hasTagSelect && viewerBehaviour().supportsTags) showTagSelect(fileId, signal)
    showPicture(page, pictureId, fileId, signal)
  })
}

function clearPage(page: HTMLElement): void {
  emptyElement(titleElementOf(page))
  emptyElement(byId('pageGalleryImageViewerContainer'))
  emptyElement(byId('galleryImageDescription'))
  emptyElement(byId('galleryImageTagSelection'))
  setShown('deleteGalleryImageButton', false)
  setShown('downloadGalleryImageButton', false)
  byId('pageGalleryImageViewerButtonContainer')!.classList.remove('increasedHeight')
  setShown('pageGalleryImageViewerButtonContainer', page.getAttribute('readonly') !== 'readonly')
}

function setShown(id: string, isShown: boolean): void {
  byId(id)!.hidden = !isShown
}

function showNameAndDescription(page: HTMLElement, fileId: Id, signal: AbortSignal): void {
  const onSuccess = (file: GalleryImageFile) => {
    if (signal.aborted) return
    setContent(titleElementOf(page), format(locale.msgMobileCommon.galleryImageViewer.pageHeaderLabel, file.name))
    addDescriptionField(file, fileOperations(), signal)
  }
  const onFailure = () => {
    if (!signal.aborted) byId('galleryImageDescription')!.append(newLoadFailure(() => refresh(page)))
  }
  fetchContent(fileOperations().get, fileId, undefined).done(onSuccess, onFailure)
}

function showTagSelect(fileId: Id, signal: AbortSignal): void {
  if (viewerBehaviour().fileType === 'galleryImageFile') {
    addTagSelect(fileId, signal)
    return
  }
  // Tags belong to the picture's file in the gallery, so the id of that file has to be fetched first.
  fetchContent(dataSources.documentFile.galleryImageFile.get, fileId, undefined).done(({ id }) => {
    if (!signal.aborted) addTagSelect(id, signal)
  })
}

function showPicture(page: HTMLElement, pictureId: Id, fileId: Id | null | undefined, signal: AbortSignal): void {
  const container = byId('pageGalleryImageViewerContainer')!
  container.append(newSpinner())
  const onSuccess = (response: string) => {
    if (signal.aborted) return
    container.replaceChildren()
    addPicture(container, imageDataUrl(response), signal)
    if (fileId == null) return
    showDeleteButton(page, pictureId, fileId, signal)
    if (viewerBehaviour().canDownload) showDownloadButton(page, fileId, signal)
  }
  const onFailure = () => {
    if (!signal.aborted) container.replaceChildren(newLoadFailure(() => refresh(page)))
  }
  fetchContent(dataSources.galleryImageFile.data.get, pictureId, undefined).done(onSuccess, onFailure)
}

function addPicture(container: HTMLElement, url: string, signal: AbortSignal): void {
  const buttons = {
    zoomIn: byId('zoomMoreGalleryImageButton')!,
    zoomOut: byId('zoomLessGalleryImageButton')!,
    rotate: byId('rotateGalleryImageButton')!,
  }
  const picture = addZoomablePicture(container, url, buttons, signal)
  picture.setAttribute('aria-labelledby', 'galleryImageViewerPageHeaderValue')
}

/**
 * Shows a button and connects it to the current picture. When another picture is shown, `clearPage` hides the button.
 */
function showButton(id: string, onClick: () => void, signal: AbortSignal): void {
  setShown(id, true)
  byId(id)!.addEventListener('click', onClick, { signal })
}

function showDeleteButton(page: HTMLElement, pictureId: Id, fileId: Id, signal: AbortSignal): void {
  let isDeleting = false
  const onDeleted = () => {
    raise(byId('mainPageContainer')!, 'galleryImageDeleted', { id: pictureId })
    const isStillShown = !signal.aborted && findCurrentPage() === page
    if (isStillShown) findInHeader(page, 'galleryImageViewerBackButton')?.click()
  }
  const onClick = () => {
    if (isDeleting) return
    isDeleting = true
    const title = getTitle(page)
    const onFailure = () => {
      isDeleting = false
      showErrorPopup(title)
    }
    deleteFile(fileId).done(onDeleted, onFailure)
  }
  showButton('deleteGalleryImageButton', onClick, signal)
}

function deleteFile(fileId: Id) {
  const sendDeletion = () => callServer(fileOperations().del, fileId)
  const fetchFile = () => nullIfNotFound(callServer(fileOperations().get, fileId, undefined))
  const isDeleted = (file: GalleryImageFile | null | undefined) => !file
  return retryIfLost(sendDeletion, fetchFile, isDeleted)
}

function showDownloadButton(page: HTMLElement, fileId: Id, signal: AbortSignal): void {
  const onClick = () => {
    const title = getTitle(page)
    fetchContent(dataSources.documentFile.get, fileId, undefined).done(
      ({ name }) => openDocument(fileId, name),
      () => showErrorPopup(title),
    )
  }
  showButton('downloadGalleryImageButton', onClick, signal)
}
