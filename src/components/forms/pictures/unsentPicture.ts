/**
 * Uploads new pictures. Until a picture is uploaded, the only copy of it is in the page, so it counts as unsaved work.
 * If the upload fails, the user can tap the picture's thumbnail to try again.
 */
import { trackUnsavedWork } from '../../../core/unsavedWork.ts'
import { div } from '../../elements.ts'
import { newSpinner } from '../../frame/spinner.ts'
import { showErrorPopup } from '../../overlays/errorPopup.ts'
import { makePressable } from '../../pressable.ts'

/**
 * The thumbnails of all pictures that aren't uploaded yet, each with its owner. The owner is the record that the
 * picture belongs to, or the picture select if the record is unknown.
 */
const ownersByThumbnail = new Map<HTMLElement, unknown>()
trackUnsavedWork(() => ownersByThumbnail.size > 0)

export const unsentPicturesOf = (owner: unknown) =>
  [...ownersByThumbnail.keys()].filter(thumbnail => ownersByThumbnail.get(thumbnail) === owner)

/** Discards the unsent pictures of a deleted record. They no longer count as unsaved work. */
export function discardUnsentPictures(owner: unknown): void {
  for (const thumbnail of unsentPicturesOf(owner)) ownersByThumbnail.delete(thumbnail)
}

interface UnsentPictureOptions {
  owner: unknown
  content: Blob
  form: FormData
  upload(form: FormData, onSuccess: () => void, onError: (error?: unknown) => void): void
  onUploaded(): void
  /** Whether the user can tap the thumbnail to repeat a failed upload: it is still in a picture select. */
  canUserRetry(): boolean
}

/** Creates the thumbnail of a new picture. Call `startUpload` when the thumbnail is in the page. */
export function newUnsentPicture(options: UnsentPictureOptions): { thumbnail: HTMLElement; startUpload(): void } {
  const { owner, content, form, upload, onUploaded, canUserRetry } = options
  const fileName = String(form.get('fileName'))
  const picture = document.createElement('img')
  picture.className = 'pictureSelectThumbnail'
  picture.alt = ''
  picture.src = URL.createObjectURL(content)
  const thumbnail = div('unsentPicture', picture, newSpinner())
  thumbnail.ariaLabel = fileName
  makePressable(thumbnail)
  thumbnail.addEventListener('click', () => {
    const hasFailed = thumbnail.classList.contains('failed')
    if (hasFailed) startUpload()
  })

  function startUpload(): void {
    thumbnail.classList.remove('failed')
    ownersByThumbnail.set(thumbnail, owner)
    const couldUserRetryBefore = canUserRetry()
    const onError = (error: unknown) => {
      console.error('error while uploading image file.', error)
      thumbnail.classList.add('failed')
      // If the thumbnail was removed during the upload, the user can't tap it any more, so the upload is repeated once.
      const needsAutomaticRetry = couldUserRetryBefore && !canUserRetry()
      if (needsAutomaticRetry) startUpload()
      else reportFailure()
    }
    upload(form, onSuccess, onError)
  }
  function onSuccess(): void {
    ownersByThumbnail.delete(thumbnail)
    URL.revokeObjectURL(picture.src)
    onUploaded()
  }
  function reportFailure(): void {
    if (!canUserRetry()) ownersByThumbnail.delete(thumbnail)
    showErrorPopup(fileName)
  }
  return { thumbnail, startUpload }
}
