/**
 * New pictures that haven't been uploaded yet. The page has the only copies of them, so they count as unsaved work. If
 * an upload fails, the user can tap the picture's thumbnail to try again.
 */
import { trackUnsavedWork } from '../../../core/unsavedWork.ts'
import { div } from '../../elements.ts'
import { newSpinner } from '../../frame/spinner.ts'
import { showErrorPopup } from '../../overlays/errorPopup.ts'
import { makePressable } from '../../pressable.ts'

/**
 * The thumbnails of all unsent pictures. Each has its owner: the record or the component that the picture belongs to.
 */
const ownersByThumbnail = new Map<HTMLElement, unknown>()
trackUnsavedWork(() => ownersByThumbnail.size > 0)

export const unsentPicturesOf = (owner: unknown) =>
  [...ownersByThumbnail.keys()].filter(thumbnail => ownersByThumbnail.get(thumbnail) === owner)

/** Removes the unsent pictures of a deleted owner, because they can't be uploaded any more. */
export function discardUnsentPictures(owner: unknown): void {
  for (const thumbnail of unsentPicturesOf(owner)) ownersByThumbnail.delete(thumbnail)
}

interface UnsentPictureOptions {
  owner: unknown
  content: Blob
  form: FormData
  upload(form: FormData, onSuccess: () => void, onError: (error?: unknown) => void): void
  onUploaded(): void
  /** Whether the thumbnail is in a picture select, where the user can tap it to repeat a failed upload. */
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
    const couldUserRetry = canUserRetry()
    upload(form, onSuccess, error => onFailure(error, couldUserRetry))
  }
  function onSuccess(): void {
    ownersByThumbnail.delete(thumbnail)
    URL.revokeObjectURL(picture.src)
    onUploaded()
  }
  function onFailure(error: unknown, couldUserRetry: boolean): void {
    console.error('error while uploading image file.', error)
    thumbnail.classList.add('failed')
    // If the thumbnail was removed during the upload, the upload is repeated once: there is no other copy of the
    // picture.
    const needsAutomaticRetry = couldUserRetry && !canUserRetry()
    if (needsAutomaticRetry) {
      startUpload()
      return
    }
    if (!canUserRetry()) ownersByThumbnail.delete(thumbnail)
    showErrorPopup(fileName)
  }
  return { thumbnail, startUpload }
}
