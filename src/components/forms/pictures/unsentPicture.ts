/** A new picture that the server doesn't have yet. One that it refuses, or that never arrived, is sent again by a tap. */
import { trackUnsavedWork } from '../../../core/unsavedWork.ts'
import { div } from '../../elements.ts'
import { newSpinner } from '../../frame/spinner.ts'
import { showErrorPopup } from '../../overlays/errorPopup.ts'
import { makePressable } from '../../pressable.ts'

type Upload = (form: FormData, onSuccess: () => void, onError: (error?: unknown) => void) => void

/** The page has their only copies. With what they belong to. */
const unsent = new Map<HTMLElement, unknown>()
trackUnsavedWork(() => unsent.size > 0)

export const unsentPicturesOf = (owner: unknown) => [...unsent.keys()].filter(it => unsent.get(it) === owner)

/** For an owner that is gone: nobody can send them any more. */
export function discardUnsentPictures(owner: unknown): void {
  for (const picture of unsentPicturesOf(owner)) unsent.delete(picture)
}

export function newUnsentPicture(
  owner: unknown,
  content: Blob,
  form: FormData,
  upload: Upload,
  onSent: () => void,
  /** Whether a tap can reach it, or its strip has gone. */
  isInReach: () => boolean,
): { thumbnail: HTMLElement; send(): void } {
  const picture = document.createElement('img')
  picture.className = 'pictureSelectThumbnail'
  picture.alt = ''
  picture.src = URL.createObjectURL(content)
  const thumbnail = div('unsentPicture', picture, newSpinner())
  makePressable(thumbnail)
  thumbnail.ariaLabel = String(form.get('fileName'))

  const send = () => {
    thumbnail.classList.remove('failed')
    unsent.set(thumbnail, owner)
    const isLastTry = !isInReach()
    const onSuccess = () => {
      unsent.delete(thumbnail)
      URL.revokeObjectURL(picture.src)
      onSent()
    }
    upload(form, onSuccess, error => {
      console.error('error while uploading image file.', error)
      thumbnail.classList.add('failed')
      if (!isInReach()) {
        // The strip went in the meantime, and there is no other copy.
        if (!isLastTry) return send()
        unsent.delete(thumbnail)
      }
      showErrorPopup(thumbnail.ariaLabel!)
    })
  }
  thumbnail.addEventListener('click', () => {
    if (thumbnail.classList.contains('failed')) send()
  })
  return { thumbnail, send }
}
