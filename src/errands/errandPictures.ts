/** The strip of an errand's pictures: people take and choose them on the spot, and look at them large. */

import { dataSources } from '../catalogue/dataSources.ts'
import type { ErrandDataInfo } from '../catalogue/records.ts'
import { callServer, fetchList } from '../catalogue/serverCalls.ts'
import { newElementWithRole } from '../components/elements.ts'
import { openGalleryImageViewer } from '../components/forms/pictures/pageGalleryImageViewer.ts'
import { type ImageOption, pictureSelect } from '../components/forms/pictures/pictureSelect.ts'
import { unsentPicturesOf } from '../components/forms/pictures/unsentPicture.ts'
import { setLoadFailure } from '../components/loadFailure.ts'
import { componentState } from '../core/componentState.ts'
import { mapResult, type Result } from '../core/deferred.ts'
import { listen, raise } from '../core/events.ts'
import type { FailedResponse } from '../core/failedResponse.ts'
import { sameId } from '../core/ids.ts'
import { locale } from '../core/locale.ts'
import { retryIfLost, slowServerTime } from '../core/lostResponses.ts'
import { errandDataUtils } from './errandData.ts'
import { refreshDocuments } from './errandDocuments.ts'
import { screenForm } from './errandScreen.ts'
import { workOn } from './errandWork.ts'

interface Controller {
  getErrandContent(): HTMLElement | null | undefined
  getPictureButtonsContent(): HTMLElement | null | undefined
}

declare module '../core/events.ts' {
  interface Events {
    /** An errand has other pictures. The strip that was tapped may have gone, and another one stand on the screen. */
    errandPicturesChanged: { errandId: number }
  }
}

export const picturesOwner = (errandId: number) => `errand ${errandId}`

const strips = componentState<void>('errandPictures')

/** Of the strip that was tapped last, which alone hears of a deletion. */
let deletions = new AbortController()

export function initPictureButton<Self extends Controller>(this: Self, errand: ErrandDataInfo): Self {
  const card = this.getErrandContent()!
  const strip = newElementWithRole('pictureSelect')
  const wrapper = document.createElement('div')
  wrapper.className = 'pictureButtons'
  wrapper.append(document.createElement('hr'), strip)
  this.getPictureButtonsContent()?.append(wrapper)

  const { takePhotoButtonLabel, chooseImageButtonLabel, deleteImageButtonLabel } = locale.msgMobileCommon.errand
  const { pictures, tagsInspections } = screenForm()
  const hasDocuments = pictures === 'documentFiles'
  const tellOthers = () => raise(document, 'errandPicturesChanged', { errandId: errand.id })
  const owner = picturesOwner(errand.id)
  pictureSelect(strip, {
    owner,
    messages: { takePhotoButtonLabel, chooseImageButtonLabel, deleteImageButtonLabel },
    fnGetImages(show) {
      const load = () => {
        listPictures(errand, hasDocuments).done(
          pictures => {
            setLoadFailure(wrapper)
            show(pictures)
          },
          () => setLoadFailure(wrapper, load),
        )
      }
      load()
    },
    fnUploadImage(form, onSuccess, onError) {
      const { documentFile, documentFiles, galleryImageFile, galleryImageFiles } = dataSources.errand
      const upload = hasDocuments ? documentFile.upload : galleryImageFile.upload
      const end = () => {
        if (hasDocuments) refreshDocuments(errand)
        onSuccess()
        if (!strip.isConnected) tellOthers()
      }
      const list = (): Result<{ name: string }[], FailedResponse> =>
        hasDocuments
          ? fetchList(documentFiles.get, errand.id, undefined)
          : fetchList(galleryImageFiles.get, errand.id, undefined)
      // No two names are alike.
      const isStored = (files: { name: string }[]) => files.some(({ name }) => name === form.get('fileName'))
      // An errand that is deleted needs no pictures.
      const giveUp = (failed: FailedResponse) => workOn(errand.id).deletion.done(onSuccess, () => onError(failed))
      retryIfLost(() => callServer(upload, errand.id, form), list, isStored, slowServerTime).done(end, giveUp)
    },
    fnOnClick(_event, { galleryImageFileId, documentFileId }) {
      if (galleryImageFileId == null) return
      const open = (isInspection: boolean) => {
        if (hasDocuments) openGalleryImageViewer(galleryImageFileId, documentFileId, isInspection)
        else if (tagsInspections) openGalleryImageViewer(galleryImageFileId, isInspection)
        else openGalleryImageViewer(galleryImageFileId)
        followDeletions(() => {
          tellOthers()
          if (hasDocuments) refreshDocuments(errand)
        })
      }
      if (tagsInspections) errandDataUtils.getErrandType(card).done(type => open(type.isInspectionType === true))
      else open(false)
    },
  })
  strips.startLife(strip, life => {
    const refresh = ({ detail }: CustomEvent<{ errandId: number }>) => {
      if (sameId(detail.errandId, errand.id)) pictureSelect(strip, 'refresh')
    }
    listen(document, 'errandPicturesChanged', refresh, { signal: life })
    // The strip that takes the place of this one gets what isn't sent yet.
    life.addEventListener('abort', () => unsentPicturesOf(owner).length > 0 && tellOthers())
  })
  return this
}

function listPictures({ id }: ErrandDataInfo, hasDocuments: boolean): Result<ImageOption[], FailedResponse> {
  const { documentFiles, galleryImageFiles } = dataSources.errand
  if (!hasDocuments) {
    return mapResult(fetchList(galleryImageFiles.get, id, undefined), images =>
      images.map(image => ({ galleryImageFileId: image.id })),
    )
  }
  return mapResult(fetchList(documentFiles.get, id, { includeGalleryImageFile: true }), files =>
    files.flatMap(({ id: documentFileId, galleryImageFileId }) =>
      galleryImageFileId == null ? [] : { galleryImageFileId, documentFileId },
    ),
  )
}

function followDeletions(refresh: () => void): void {
  deletions.abort()
  deletions = new AbortController()
  const container = document.getElementById('mainPageContainer')
  if (container) listen(container, 'galleryImageDeleted', refresh, { signal: deletions.signal })
}
