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

/**
 * Raises `change` on the field for the description, which saves the typed text. The browser itself only raises `change`
 * when the field loses the focus.
 */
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
  // This listener isn't removed by `signal`, so that the typed text is also saved when the next picture is opened.
  field.addEventListener('change', () => {
    const description = field.value.replace(unsupportedCharacters, '')
    if (field.value !== description) field.value = description
    saveDescription(description)
  })
  // If the user leaves the page while the field has the focus, only `blur` makes the browser raise `change`.
  listen(document, 'pageActivated', () => field.blur(), { signal })
}

/**
 * Returns a function that saves descriptions, one after the other. If they were sent at the same time, an older
 * description could reach the server last and replace the newer one.
 */
function newDescriptionSaver(file: GalleryImageFile, operations: FileOperations): (description: string) => void {
  let storedFile = file
  /** The unsaved descriptions. The first one is being sent. */
  const queue: string[] = []

  function saveDescription(description: string): void {
    const latestDescription = queue.at(-1) ?? storedFile.description ?? ''
    if (description === latestDescription) return
    queue.push(description)
    unsavedDescriptionCount++
    const isFirstInQueue = queue.length === 1
    if (isFirstInQueue) sendFirstInQueue()
  }

  function sendFirstInQueue(): void {
    const description = queue[0]!
    const changedFile = { ...storedFile, description }
    const onSuccess = (response: GalleryImageFile | undefined) => {
      storedFile = { ...changedFile, ...response }
    }
    const onFailure = () => showErrorPopup(description)
    updateFile(changedFile, operations).done(onSuccess, onFailure).done(onRequestEnd, onRequestEnd)
  }

  function onRequestEnd(): void {
    queue.shift()
    unsavedDescriptionCount--
    if (queue.length > 0) sendFirstInQueue()
  }
  return saveDescription
}

function updateFile(changedFile: GalleryImageFile, operations: FileOperations) {
  const sendUpdate = () => callServer(operations.update, changedFile)
  const fetchFile = () => fetchContent(operations.get, changedFile.id, undefined)
  const isStored = ({ description }: GalleryImageFile) => (description ?? '') === changedFile.description
  return retryIfLost(sendUpdate, fetchFile, isStored)
}

/**
 * Adds the select for the picture's tag as soon as the stored tag is loaded. If the select opened without the stored
 * tag, its "Ok" would delete that tag.
 */
export function addTagSelect(imageId: Id, signal: AbortSignal): void {
  const onSuccess = ([storedTag]: GalleryImageFileTag[]) => {
    if (!signal.aborted) newTagSelect(imageId, storedTag?.uniqueType)
  }
  const onFailure = () => console.error('Error loading tag: please reload and try again.')
  fetchTags(imageId).done(onSuccess, onFailure)
}

function fetchTags(imageId: Id) {
  const tagTypes = Object.keys(locale.msgMobileCommon.defs.inspectionTags)
  return fetchList(dataSources.galleryImageFile.tags.get, imageId, { uniqueTagTypes: tagTypes })
}

function newTagSelect(imageId: Id, storedTag: string | undefined): void {
  const { defs, galleryImageViewer } = locale.msgMobileCommon
  const options = Object.entries(defs.inspectionTags).map(([value, outputValue]) => ({ value, outputValue }))
  const select = newInputSelect(document.getElementById('galleryImageTagSelection'), {
    id: `tagSelect_${imageId}`,
    label: galleryImageViewer.tagLabel,
    forceAppendLabel: true,
    options,
    selectedValue: storedTag,
    onSubmitFn(acceptSelection) {
      const [selectedOption] = inputSelect(select, 'getSelected')!
      const onFailure = () => showErrorPopup(selectedOption?.outputValue ?? '')
      saveTag(imageId, selectedOption?.value).done(acceptSelection, onFailure)
    },
  })
  select.classList.add('tagSelector')
  document.getElementById('pageGalleryImageViewerButtonContainer')!.classList.add('increasedHeight')
}

/** Saves the picture's tag. If `tagType` is undefined, the stored tag is deleted. */
function saveTag(imageId: Id, tagType: string | number | undefined) {
  const query = tagType === undefined ? {} : { uniqueTagTypes: [tagType] }
  const sendUpdate = () => callServer(dataSources.galleryImageFile.tags.update, imageId, query)
  const isStored = ([storedTag]: GalleryImageFileTag[]) => storedTag?.uniqueType === tagType
  return retryIfLost(sendUpdate, () => fetchTags(imageId), isStored)
}
