/**
 * A page that shows one picture large: to be zoomed, turned, described, tagged, downloaded and deleted. The page's markup,
 * with its ids, is the host's.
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
import { getShownPage } from '../../overlays/windows.ts'
import { addDescription, addTag } from './galleryImageTexts.ts'
import { showPicture } from './galleryPicture.ts'

declare module '../../../core/events.ts' {
  interface Events {
    /** Raised on the main page container, with the id of the gallery's picture. */
    galleryImageDeleted: { id: Id }
  }
}

export interface ViewerOptions {
  /** Shows the picture alone, without its buttons and texts. Since framework 2.5. */
  readonly?: boolean
}

/** What `open` takes: the last form since framework 2.2, the others before. */
export type PictureArguments =
  | [galleryImageFileId: Id]
  | [galleryImageFileId: Id, showInspectionTagSelector: boolean]
  | [
      galleryImageFileId: Id,
      documentFileId?: Id | null | undefined,
      showInspectionTagSelector?: boolean,
      options?: ViewerOptions | null,
    ]

interface Form {
  /** Whose record holds the picture's name and description, and goes when it is deleted. */
  file: 'galleryImageFile' | 'documentFile'
  hasTags: boolean
  hasReadonly: boolean
}

const formNow = () =>
  formAt<Form>(
    {
      '1.35': { file: 'galleryImageFile', hasTags: false, hasReadonly: false },
      '1.38': { hasTags: true },
      '2.2': { file: 'documentFile' },
      '2.5': { hasReadonly: true },
    },
    framework,
  )

interface Picture {
  galleryImageFileId: Id
  /** Of the document file or, before framework 2.2, of the gallery's. Without one there is only a picture to look at. */
  fileId: Id | null | undefined
  showsTag: boolean
}

const pictures = componentState<Picture>('pageGalleryImageViewer')
/** From one filling of the page to the next: late answers of an earlier one find it ended. */
const fillings = componentState<void>('galleryImageFilling')

const byId = (id: string) => document.getElementById(id)

/** A part of the viewer's header, which is outside the document while another page is shown. */
function inHeader(page: HTMLElement, id: string): HTMLElement | null {
  const headers = pageContainer(page.parentElement, 'getStoredPageHeaders')
  return headers?.[page.getAttribute('data-header') ?? '']?.querySelector<HTMLElement>(`#${id}`) ?? null
}

export const pageGalleryImageViewer = registerComponent(
  'pageGalleryImageViewer',
  {
    /** The element is a started page already. Its `readonly` counts each time. */
    init(page, options?: ViewerOptions) {
      setReadonly(page, options)
      if (isInitialized(page, 'pageSelection')) console.warn('Skips initializing an initialized object.')
      else flagInitialized(page, 'pageSelection')
    },
    open(page, ...[galleryImageFileId, ...more]: PictureArguments) {
      saveEdits()
      const hasDocument = formNow().file === 'documentFile'
      const [fileId, showsTag, options] = hasDocument ? more : [galleryImageFileId, ...more]
      pictures.startLife(page, () => ({ galleryImageFileId, fileId: fileId as Id, showsTag: showsTag === true }))
      setReadonly(page, options as ViewerOptions)
      refresh(page)
    },
    refresh,
  },
  {},
  { setUp: 'always' },
)

/** Shows the viewer's page, with the picture. */
export function openGalleryImageViewer(...picture: PictureArguments): void {
  activatePage('pageGalleryImageViewer')
  pageGalleryImageViewer(byId('pageGalleryImageViewer'), 'open', ...picture)
}

function setReadonly(page: HTMLElement, options?: ViewerOptions | null): void {
  if (!formNow().hasReadonly) return
  if (options?.readonly) page.setAttribute('readonly', 'readonly')
  else page.removeAttribute('readonly')
}

/** A description that is being typed belongs to the picture that is still shown. */
function saveEdits(): void {
  const focused = document.activeElement as HTMLElement | null
  if (focused?.closest('#galleryImageDescription')) focused.blur()
}

function refresh(page: HTMLElement): void {
  saveEdits()
  const holders = ['pageGalleryImageViewerContainer', 'galleryImageDescription', 'galleryImageTagSelection'].map(byId)
  for (const holder of [titleOf(page), ...holders]) emptyElement(holder)
  setShown('deleteGalleryImageButton', false)
  setShown('downloadGalleryImageButton', false)
  byId('pageGalleryImageViewerButtonContainer')!.classList.remove('increasedHeight')
  setShown('pageGalleryImageViewerButtonContainer', page.getAttribute('readonly') !== 'readonly')

  const picture = pictures.stateOf(page)
  fillings.startLife(page, life => {
    if (picture.fileId != null) fillTexts(page, picture.fileId, picture.showsTag && formNow().hasTags, life)
    fillPicture(page, picture, life)
  })
}

function setShown(id: string, shown: boolean): void {
  byId(id)!.hidden = !shown
}

const filesNow = () => dataSources[formNow().file]

function fillTexts(page: HTMLElement, fileId: Id, showsTag: boolean, life: AbortSignal): void {
  const show = (file: GalleryImageFile) => {
    if (life.aborted) return
    const { pageHeaderLabel } = locale.msgMobileCommon.galleryImageViewer
    setContent(titleOf(page), format(pageHeaderLabel, file.name))
    addDescription(file, filesNow(), life)
  }
  const onAnyError = () => {
    if (!life.aborted) byId('galleryImageDescription')!.append(newLoadFailure(() => refresh(page)))
  }
  fetchContent(filesNow().get, fileId, undefined).done(show, onAnyError)
  if (!showsTag) return
  const addTagOf = ({ id }: { id: Id }) => {
    if (!life.aborted) addTag(id, life)
  }
  if (formNow().file === 'documentFile') {
    fetchContent(dataSources.documentFile.galleryImageFile.get, fileId, undefined).done(addTagOf)
  } else addTagOf({ id: fileId })
}

function fillPicture(page: HTMLElement, picture: Picture, life: AbortSignal): void {
  const area = byId('pageGalleryImageViewerContainer')!
  area.append(newSpinner())
  const show = (answer: string) => {
    if (life.aborted) return
    area.replaceChildren()
    const buttons = {
      zoomIn: byId('zoomMoreGalleryImageButton')!,
      zoomOut: byId('zoomLessGalleryImageButton')!,
      rotate: byId('rotateGalleryImageButton')!,
    }
    const shown = showPicture(area, imageDataUrl(answer), buttons, life)
    shown.setAttribute('aria-labelledby', 'galleryImageViewerPageHeaderValue')
    if (picture.fileId != null) offerFile(page, picture.galleryImageFileId, picture.fileId, life)
  }
  const onAnyError = () => {
    if (!life.aborted) area.replaceChildren(newLoadFailure(() => refresh(page)))
  }
  fetchContent(dataSources.galleryImageFile.data.get, picture.galleryImageFileId, undefined).done(show, onAnyError)
}

const titleOf = (page: HTMLElement) => inHeader(page, 'galleryImageViewerPageHeaderValue')
const nameOf = (page: HTMLElement) => titleOf(page)?.textContent ?? ''

/** The buttons act on this very picture, however late its successor is. */
function offerFile(page: HTMLElement, galleryImageFileId: Id, fileId: Id, life: AbortSignal): void {
  const offer = (id: string, action: () => void) => {
    setShown(id, true)
    byId(id)!.addEventListener('click', action, { signal: life })
  }

  let isDeleting = false
  offer('deleteGalleryImageButton', () => {
    if (isDeleting) return
    isDeleting = true
    const name = nameOf(page)
    const leave = () => {
      raise(byId('mainPageContainer')!, 'galleryImageDeleted', { id: galleryImageFileId })
      if (!life.aborted && getShownPage() === page) inHeader(page, 'galleryImageViewerBackButton')?.click()
    }
    const stay = () => {
      isDeleting = false
      showErrorPopup(name)
    }
    const file = () => nullIfNotFound(callServer(filesNow().get, fileId, undefined))
    const deletion = () => callServer(filesNow().del, fileId)
    retryIfLost(deletion, file, found => !found).done(leave, stay)
  })
  if (formNow().file === 'documentFile') offer('downloadGalleryImageButton', () => download(fileId, nameOf(page)))
}

function download(fileId: Id, shownName: string): void {
  fetchContent(dataSources.documentFile.get, fileId, undefined).done(
    ({ name }) => openDocument(fileId, name),
    () => showErrorPopup(shownName),
  )
}
