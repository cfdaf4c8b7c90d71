/** The fields for a picture's description, and for the tag by which inspection protocols find the picture. */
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

type FileOperations = Pick<typeof dataSources.documentFile | typeof dataSources.galleryImageFile, 'get' | 'update'>

/** The server can only store Latin and Greek characters, and line breaks. */
const unsupportedCharacters = /[^\0-\u03e7\u2028\u2029]/g

const fieldClass = 'galleryImageDescription'

let unsavedDescriptionCount = 0
trackUnsavedWork(() => unsavedDescriptionCount > 0, saveTypedDescription)

/** The browser raises `change`, which saves the description, only when the field loses the focus. */
function saveTypedDescription(): void {
  const { activeElement } = document
  if (activeElement?.classList.contains(fieldClass)) activeElement.dispatchEvent(new Event('change'))
}

export function addDescriptionField(file: GalleryImageFile, operations: FileOperations, signal: AbortSignal): void {
  const field = newInputTextArea(document.getElementById('galleryImageDescription'), {
    label: locale.msgMobileCommon.galleryImageViewer.descriptionLabel,
    value: file.description ?? '',
    rows: 2,
  }) as HTMLTextAreaElement
  field.classList.add(fieldClass)

  const saveDescription = newDescriptionSaver(file, operations)
  // This listener doesn't end with `signal`, so that typed text is saved even if the next picture is opened.
  field.addEventListener('change', () => {
    const description = field.value.replace(unsupportedCharacters, '')
    if (field.value !== description) field.value = description
    saveDescription(description)
  })
  // The page may change while the field has the focus. Without `blur`, the text wouldn't be saved then.
  listen(document, 'pageActivated', () => field.blur(), { signal })
}

/**
 * Returns a function that saves descriptions, one after the other. If they were sent at the same time, an older one
 * could reach the server last and replace the newer one.
 */
function newDescriptionSaver(file: GalleryImageFile, operations: FileOperations): (description: string) => void {
  let storedFile = file
  const queue: string[] = []

  const saveNext = () => {
    const [description] = queue
    if (description === undefined) return
    const changedFile = { ...storedFile, description }
    const sendUpdate = () => callServer(operations.update, changedFile)
    const fetchFile = () => fetchContent(operations.get, file.id, undefined)
    const isStored = (currentFile: GalleryImageFile) => (currentFile.description ?? '') === description
    const onSuccess = (response: GalleryImageFile | undefined) => {
      storedFile = { ...changedFile, ...response }
    }
    const onEnd = () => {
      queue.shift()
      unsavedDescriptionCount--
      saveNext()
    }
    retryIfLost(sendUpdate, fetchFile, isStored)
      .done(onSuccess, () => showErrorPopup(description))
      .done(onEnd, onEnd)
  }

  return description => {
    const latestDescription = queue.at(-1) ?? storedFile.description ?? ''
    if (description === latestDescription) return
    unsavedDescriptionCount++
    queue.push(description)
    const isIdle = queue.length === 1
    if (isIdle) saveNext()
  }
}

/**
 * Loads the picture's tag, and then adds the select for it. Without the stored tag, the select would be empty, and its
 * "Ok" would delete the tag.
 */
export function addTagSelect(imageId: Id, signal: AbortSignal): void {
  const onSuccess = ([storedTag]: GalleryImageFileTag[]) => {
    if (!signal.aborted) showTagSelect(imageId, storedTag?.uniqueType)
  }
  const onFailure = () => console.error('Error loading tag: please reload and try again.')
  fetchTags(imageId).done(onSuccess, onFailure)
}

function fetchTags(imageId: Id) {
  const tagTypes = Object.keys(locale.msgMobileCommon.defs.inspectionTags)
  return fetchList(dataSources.galleryImageFile.tags.get, imageId, { uniqueTagTypes: tagTypes })
}

function showTagSelect(imageId: Id, selectedValue: string | undefined): void {
  const { defs, galleryImageViewer } = locale.msgMobileCommon
  const options = Object.entries(defs.inspectionTags).map(([value, outputValue]) => ({ value, outputValue }))
  const select = newInputSelect(document.getElementById('galleryImageTagSelection'), {
    id: `tagSelect_${imageId}`,
    label: galleryImageViewer.tagLabel,
    forceAppendLabel: true,
    options,
    selectedValue,
    onSubmitFn(acceptSelection) {
      const [selectedOption] = inputSelect(select, 'getSelected')!
      const onFailure = () => showErrorPopup(selectedOption?.outputValue ?? '')
      saveTag(imageId, selectedOption?.value).done(acceptSelection, onFailure)
    },
  })
  select.classList.add('tagSelector')
  document.getElementById('pageGalleryImageViewerButtonContainer')!.classList.add('increasedHeight')
}

/** Stores the tag. Without a tag type, the picture's tag is deleted. */
function saveTag(imageId: Id, tagType: string | number | undefined) {
  const query = tagType === undefined ? {} : { uniqueTagTypes: [tagType] }
  const sendUpdate = () => callServer(dataSources.galleryImageFile.tags.update, imageId, query)
  const isStored = ([storedTag]: GalleryImageFileTag[]) => storedTag?.uniqueType === tagType
  return retryIfLost(sendUpdate, () => fetchTags(imageId), isStored)
}
