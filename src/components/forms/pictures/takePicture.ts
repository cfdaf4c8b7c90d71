/**
 * Gets a new picture from the phone's camera or picture library. Browsers without access to them open a file chooser.
 */
import { formatDate } from '../../../core/format/values.ts'
import { trackUnsavedWork } from '../../../core/unsavedWork.ts'
import { type Bridge, bridge, type PictureRequest } from '../../../platform/bridge.ts'
import { pictureBehaviour } from './pictureBehaviour.ts'

export interface NewPicture {
  content: Blob
  /** The name of the file, or an empty string if the camera returns only the picture. */
  fileName: string
  /** Whether the picture comes from a browser's file chooser. */
  isChosenFile: boolean
}

/**
 * Lets the user take or choose a picture, and passes it to `onPicture`. If the user cancels, `onPicture` isn't called.
 */
export function takePicture(source: PictureRequest['source'], onPicture: (picture: NewPicture) => void): void {
  const device = bridge()
  if (!device) {
    chooseFile(onPicture)
    return
  }
  const { cameraResult, longestSide } = pictureBehaviour()
  const onSuccess = (url: string) => {
    if (cameraResult === 'fileAddress') readDeviceFile(device, url, onPicture)
    else onPicture({ content: decodeDataUrl(url), fileName: '', isChosenFile: false })
  }
  const onFailure = (error: unknown) => console.error('error: ', error)
  device.takePicture({ source, quality: 50, longestSide, answer: cameraResult }, onSuccess, onFailure)
}

function readDeviceFile(device: Bridge, url: string, onPicture: (picture: NewPicture) => void): void {
  const onSuccess = (file: File) => {
    const content = new Blob([file], { type: file.type })
    onPicture({ content, fileName: file.name, isChosenFile: false })
  }
  device.readFile(url, onSuccess, logReadError)
}

/** How many chosen files are being read. Until a file is read, its picture isn't among the unsent ones. */
let pendingReadCount = 0
trackUnsavedWork(() => pendingReadCount > 0)

function chooseFile(onPicture: (picture: NewPicture) => void): void {
  const fileInput = document.createElement('input')
  fileInput.type = 'file'
  fileInput.name = 'file'
  fileInput.accept = 'image/*'
  fileInput.setAttribute('test_upload', 'true')
  fileInput.addEventListener('change', async () => {
    const file = fileInput.files?.[0]
    if (!file) return
    pendingReadCount++
    try {
      // The file is copied immediately, because it may be changed or deleted before it is uploaded.
      const content = new Blob([await file.arrayBuffer()], { type: file.type })
      onPicture({ content, fileName: file.name, isChosenFile: true })
    } catch (error) {
      logReadError(error)
    } finally {
      pendingReadCount--
    }
  })
  fileInput.click()
}

const logReadError = (error: unknown) => console.error('error while retrieving image file.', error)

function decodeDataUrl(dataUrl: string): Blob {
  const base64 = dataUrl.split('base64,').at(-1)!
  const bytes = Uint8Array.from(atob(base64), character => character.charCodeAt(0))
  return new Blob([bytes])
}

/** Creates the form data that the server expects for a new picture. */
export function newUploadForm({ content, fileName, isChosenFile }: NewPicture): FormData {
  const form = new FormData()
  // `content` is a blob and not the chosen file, because browsers would also send the original name of a file.
  form.append('file', content)
  form.append('fileSize', String(content.size))
  form.append('fileName', addSuffix(fileName, newFileNameSuffix()))
  if (isChosenFile && pictureBehaviour().sendsParentId) form.append('parentId', '0')
  return form
}

function newFileNameSuffix(): string {
  const { fileNameSuffix } = pictureBehaviour()
  if (fileNameSuffix === 'none') return ''
  const time = formatDate(new Date(), 'yyyyMMddHHmm')
  if (fileNameSuffix === 'time') return time
  const randomNumber = Math.floor(Math.random() * 99_999) + 1
  return `${time}_${randomNumber}`
}

function addSuffix(fileName: string, suffix: string): string {
  const firstDot = fileName.indexOf('.')
  if (firstDot < 0) return `${fileName}${suffix}.jpeg`
  return fileName.slice(0, firstDot) + suffix + fileName.slice(firstDot)
}
