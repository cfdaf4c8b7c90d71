/** Gets a new picture from the phone's camera or picture library, or from the file chooser of a browser. */
import { formatDate } from '../../../core/format/values.ts'
import { type Bridge, bridge, type PictureRequest } from '../../../platform/bridge.ts'
import { pictureForm } from './pictureForm.ts'

export interface NewPicture {
  content: Blob
  /** Empty if the camera returns no file name. */
  fileName: string
  /** Whether the picture comes from a browser's file chooser. */
  isChosenFile: boolean
}

/** Calls back with the picture. If the user cancels, there is no callback. */
export function takePicture(source: PictureRequest['source'], onPicture: (picture: NewPicture) => void): void {
  const device = bridge()
  if (!device) {
    chooseFile(onPicture)
    return
  }
  const { cameraResult, longestSide } = pictureForm()
  const onSuccess = (address: string) => {
    if (cameraResult === 'fileAddress') readDeviceFile(device, address, onPicture)
    else onPicture({ content: decodeDataUrl(address), fileName: '', isChosenFile: false })
  }
  const onFailure = (error: unknown) => console.error('error: ', error)
  device.takePicture({ source, quality: 50, longestSide, answer: cameraResult }, onSuccess, onFailure)
}

function readDeviceFile(device: Bridge, address: string, onPicture: (picture: NewPicture) => void): void {
  const onSuccess = (file: File) => {
    const content = new Blob([file], { type: file.type })
    onPicture({ content, fileName: file.name, isChosenFile: false })
  }
  device.readFile(address, onSuccess, logReadError)
}

function chooseFile(onPicture: (picture: NewPicture) => void): void {
  const fileInput = document.createElement('input')
  fileInput.type = 'file'
  fileInput.name = 'file'
  fileInput.accept = 'image/*'
  fileInput.setAttribute('test_upload', 'true')
  fileInput.addEventListener('change', async () => {
    const file = fileInput.files?.[0]
    if (!file) return
    try {
      // Read immediately, because the file may have been changed or deleted when it is uploaded.
      const content = new Blob([await file.arrayBuffer()], { type: file.type })
      onPicture({ content, fileName: file.name, isChosenFile: true })
    } catch (error) {
      logReadError(error)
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

/** Creates the form data with which a picture is uploaded. */
export function newUploadForm({ content, fileName, isChosenFile }: NewPicture): FormData {
  const form = new FormData()
  // The content is a blob instead of the chosen file, because a file would also send its original name.
  form.append('file', content)
  form.append('fileSize', String(content.size))
  form.append('fileName', addSuffix(fileName, newFileNameSuffix()))
  if (isChosenFile && pictureForm().sendsParentId) form.append('parentId', '0')
  return form
}

function newFileNameSuffix(): string {
  const { fileNameSuffix } = pictureForm()
  if (fileNameSuffix === 'none') return ''
  const time = formatDate(new Date(), 'yyyyMMddHHmm')
  if (fileNameSuffix === 'time') return time
  const randomNumber = Math.floor(Math.random() * 99_999) + 1
  return `${time}_${randomNumber}`
}

/** Inserts the suffix before the first dot of the name. A name without a dot becomes that of a JPEG file. */
function addSuffix(fileName: string, suffix: string): string {
  const firstDot = fileName.indexOf('.')
  if (firstDot < 0) return `${fileName}${suffix}.jpeg`
  return fileName.slice(0, firstDot) + suffix + fileName.slice(firstDot)
}
