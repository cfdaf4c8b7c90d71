/**
 * A page that shows one picture large. Users can zoom and rotate the picture, describe and tag it, and download or
 * delete it. The page's markup, with the ids that are used here, is in the host page.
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
import { formAt } from '../../../core/versions.ts'
import { emptyElement, setContent } from '../../elements.ts'
import { activatePage } from '../../frame/activatePage.ts'
import { pageContainer } from '../../frame/pageContainer.ts'
import { newSpinner } from '../../frame/spinner.ts'
import { newLoadFailure } from '../../loadFailure.ts'
import { showErrorPopup } from '../../overlays/errorPopup.ts'
import { openDocument } from '../../overlays/openDocument.ts'
import { findCurrentPage } from '../../overlays/windows.ts'
import { addDescriptionField, addTagSelect } from './galleryImageTexts.ts'
import { showPicture } from './galleryPicture.ts'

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

interface ViewerForm {
  /** The record that has the name and description of a picture. The picture is deleted together with this record. */
  fileType: 'galleryImageFile' | 'documentFile'
  /** Whether the second argument of `open` is the id of a document file. */
  takesDocumentFileId: boolean
  canDownload: boolean
  hasTags: boolean
  hasReadonly: boolean
}

const viewerForm = () =>
  formAt<ViewerForm>(
    {
      '1.35': {
        fileType: 'galleryImageFile',
        takesDocumentFileId: false,
        canDownload: false,
        hasTags: false,
        hasReadonly: false,
      },
      '1.38': { hasTags: true },
      '2.2': { fileType: 'documentFile', takesDocumentFileId: true, canDownload: true },
      '2.5': { hasReadonly: true },
    },
    framework,
  )

interface Picture {
  galleryImageFileId: Id
  /** The id of the record with the name and description (see `fileType`). Without it, only the picture is shown. */
  fileId: Id | null | undefined
  showsTag: boolean
}

const pictures = componentState<Picture>('pageGalleryImageViewer')
/**
 * This lifetime ends when the page's content is replaced, so that late responses for the previous content are ignored.
 */
const pageContents = componentState<void>('galleryImageFilling')

const byId = (id: string) => document.getElementById(id)

/** Finds an element in the viewer's header, which is outside the document while another page is shown. */
function findInHeader(page: HTMLElement, id: string): HTMLElement | null {
  const headers = pageContainer(page.parentElement, 'getStoredPageHeaders')
  const header = headers?.[page.getAttribute('data-header') ?? '']
  return header?.querySelector<HTMLElement>(`#${id}`) ?? null
}

const titleElementOf = (page: HTMLElement) => findInHeader(page, 'galleryImageViewerPageHeaderValue')
const getTitle = (page: HTMLElement) => titleElementOf(page)?.textContent ?? ''
const fileOperations = () => dataSources[viewerForm().fileType]

export const pageGalleryImageViewer = registerComponent(
  'pageGalleryImageViewer',
  {
    /** Sets `readonly` each time. Apart from that, a second call has no effect. */
    init(page, options?: ViewerOptions) {
      setReadonly(page, options)
      // The page itself is initialised already, so the viewer has its own flag.
      if (isInitialized(page, 'pageSelection')) console.warn('Skips initializing an initialized object.')
      else flagInitialized(page, 'pageSelection')
    },
    open(page, ...args: PictureArguments) {
      saveTypedDescription()
      const { picture, options } = readArguments(args)
      pictures.startLifetime(page, () => picture)
      setReadonly(page, options)
      refresh(page)
    },
    refresh,
  },
  {},
  { setUp: 'always' },
)

function readArguments(args: PictureArguments): { picture: Picture; options?: ViewerOptions | null | undefined } {
  if (viewerForm().takesDocumentFileId) {
    const [galleryImageFileId, documentFileId, showsTag, options] = args as DocumentFileArguments
    return { picture: { galleryImageFileId, fileId: documentFileId, showsTag: showsTag === true }, options }
  }
  const [galleryImageFileId, showsTag] = args as GalleryImageArguments
  return { picture: { galleryImageFileId, fileId: galleryImageFileId, showsTag: showsTag === true } }
}

export function openGalleryImageViewer(...args: PictureArguments): void {
  activatePage('pageGalleryImageViewer')
  pageGalleryImageViewer(byId('pageGalleryImageViewer'), 'open', ...args)
}

function setReadonly(page: HTMLElement, options?: ViewerOptions | null): void {
  if (!viewerForm().hasReadonly) return
  if (options?.readonly) page.setAttribute('readonly', 'readonly')
  else page.removeAttribute('readonly')
}

/**
 * Saves the description that the user is typing before another picture is shown: the field saves when it loses the
 * focus.
 */
function saveTypedDescription(): void {
  const focusedElement = document.activeElement as HTMLElement | null
  if (focusedElement?.closest('#galleryImageDescription')) focusedElement.blur()
}

function refresh(page: HTMLElement): void {
  saveTypedDescription()
  clearPage(page)
  const { galleryImageFileId, fileId, showsTag } = pictures.stateOf(page)
  pageContents.startLifetime(page, signal => {
    if (fileId != null) loadDescription(page, fileId, signal)
    if (fileId != null && showsTag && viewerForm().hasTags) loadTag(fileId, signal)
    loadPicture(page, galleryImageFileId, fileId, signal)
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

function loadDescription(page: HTMLElement, fileId: Id, signal: AbortSignal): void {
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

function loadTag(fileId: Id, signal: AbortSignal): void {
  if (viewerForm().fileType === 'galleryImageFile') {
    addTagSelect(fileId, signal)
    return
  }
  // Tags belong to the picture in the gallery, so its id is needed instead of that of the document file.
  fetchContent(dataSources.documentFile.galleryImageFile.get, fileId, undefined).done(({ id }) => {
    if (!signal.aborted) addTagSelect(id, signal)
  })
}

function loadPicture(
  page: HTMLElement,
  galleryImageFileId: Id,
  fileId: Id | null | undefined,
  signal: AbortSignal,
): void {
  const container = byId('pageGalleryImageViewerContainer')!
  container.append(newSpinner())
  const onSuccess = (response: string) => {
    if (signal.aborted) return
    container.replaceChildren()
    const buttons = {
      zoomIn: byId('zoomMoreGalleryImageButton')!,
      zoomOut: byId('zoomLessGalleryImageButton')!,
      rotate: byId('rotateGalleryImageButton')!,
    }
    const picture = showPicture(container, imageDataUrl(response), buttons, signal)
    picture.setAttribute('aria-labelledby', 'galleryImageViewerPageHeaderValue')
    if (fileId == null) return
    showDeleteButton(page, galleryImageFileId, fileId, signal)
    if (viewerForm().canDownload) showDownloadButton(page, fileId, signal)
  }
  const onFailure = () => {
    if (!signal.aborted) container.replaceChildren(newLoadFailure(() => refresh(page)))
  }
  fetchContent(dataSources.galleryImageFile.data.get, galleryImageFileId, undefined).done(onSuccess, onFailure)
}

/** Shows a button until the page shows the next picture. */
function showButton(id: string, onClick: () => void, signal: AbortSignal): void {
  setShown(id, true)
  byId(id)!.addEventListener('click', onClick, { signal })
}

function showDeleteButton(page: HTMLElement, galleryImageFileId: Id, fileId: Id, signal: AbortSignal): void {
  let isDeleting = false
  const onDeleted = () => {
    raise(byId('mainPageContainer')!, 'galleryImageDeleted', { id: galleryImageFileId })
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
