/** What users say about a picture: its description, and the tag by which an inspection's protocol finds it. */
import { dataSources } from '../../../catalogue/dataSources.ts'
import type { GalleryImageFile, GalleryImageFileTag } from '../../../catalogue/records.ts'
import { callServer, fetchContent, fetchList } from '../../../catalogue/serverCalls.ts'
import { listen } from '../../../core/events.ts'
import type { Id } from '../../../core/ids.ts'
import { locale } from '../../../core/locale.ts'
import { retryIfLost } from '../../../core/lostResponses.ts'
import { trackUnsavedWork } from '../../../core/unsavedWork.ts'
import { showErrorPopup } from '../../overlays/errorPopup.ts'
import { inputSelect, newInputSelect } from '../inputSelect.ts'
import { newInputTextArea } from '../inputTextArea.ts'

type Files = Pick<typeof dataSources.documentFile | typeof dataSources.galleryImageFile, 'get' | 'update'>

/** The server keeps what Latin and Greek are written with, and line breaks. */
const unknownToServer = /[^\0-\u03e7\u2028\u2029]/g

const fieldClass = 'galleryImageDescription'

/** How many edits the server doesn't have yet. */
let unsaved = 0
trackUnsavedWork(() => unsaved > 0, saveTypedDescription)

/** The browser raises `change`, which saves the description, only when the field loses the focus. */
function saveTypedDescription(): void {
  const { activeElement } = document
  if (activeElement?.classList.contains(fieldClass)) activeElement.dispatchEvent(new Event('change'))
}

/** Saves each edit as a whole record, one after the other: an older text could arrive last otherwise, and stay. */
export function addDescription(file: GalleryImageFile, files: Files, life: AbortSignal): void {
  let stored = file
  const field = newInputTextArea(document.getElementById('galleryImageDescription'), {
    label: locale.msgMobileCommon.galleryImageViewer.descriptionLabel,
    value: file.description ?? '',
    rows: 2,
  }) as HTMLTextAreaElement
  field.classList.add(fieldClass)

  const edits: string[] = []
  const saveNext = () => {
    const [description] = edits
    if (description === undefined) return
    const edited = { ...stored, description }
    const end = () => {
      edits.shift()
      unsaved--
      saveNext()
    }
    const now = () => fetchContent(files.get, file.id, undefined)
    const update = () => callServer(files.update, edited)
    retryIfLost(update, now, found => (found.description ?? '') === description)
      .done(
        answer => {
          stored = { ...edited, ...answer }
        },
        () => showErrorPopup(description),
      )
      .done(end, end)
  }
  // Not bound to the life of the filling: what was typed is saved also when the next picture comes.
  field.addEventListener('change', () => {
    const text = field.value.replace(unknownToServer, '')
    if (field.value !== text) field.value = text
    if (text === (edits.at(-1) ?? stored.description ?? '')) return
    unsaved++
    edits.push(text)
    if (edits.length === 1) saveNext()
  })
  // The page can go before the field has lost the focus.
  listen(document, 'pageActivated', () => field.blur(), { signal: life })
}

/** The select comes with the tag that is stored: one that didn't know it would delete it with its "Ok". */
export function addTag(imageId: Id, life: AbortSignal): void {
  const { defs, galleryImageViewer } = locale.msgMobileCommon
  const tags = dataSources.galleryImageFile.tags
  const types = Object.entries(defs.inspectionTags)
  const askTags = () => fetchList(tags.get, imageId, { uniqueTagTypes: types.map(([type]) => type) })
  const addSelect = (selectedValue: string | undefined) => {
    const select = newInputSelect(document.getElementById('galleryImageTagSelection'), {
      id: `tagSelect_${imageId}`,
      label: galleryImageViewer.tagLabel,
      forceAppendLabel: true,
      options: types.map(([value, outputValue]) => ({ value, outputValue })),
      selectedValue,
      onSubmitFn(accept) {
        const [chosen] = inputSelect(select, 'getSelected')!
        const update = () => callServer(tags.update, imageId, chosen ? { uniqueTagTypes: [chosen.value] } : {})
        const isStored = ([tag]: GalleryImageFileTag[]) => tag?.uniqueType === chosen?.value
        retryIfLost(update, askTags, isStored).done(accept, () => showErrorPopup(chosen?.outputValue ?? ''))
      },
    })
    select.classList.add('tagSelector')
    document.getElementById('pageGalleryImageViewerButtonContainer')!.classList.add('increasedHeight')
  }
  askTags().done(
    ([tag]) => {
      if (!life.aborted) addSelect(tag?.uniqueType)
    },
    () => console.error('Error loading tag: please reload and try again.'),
  )
}
