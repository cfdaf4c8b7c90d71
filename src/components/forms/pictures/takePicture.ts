/** A new picture: from the phone's camera or its library, in a browser from the file chooser. */
import { formatDate } from '../../../core/format/values.ts'
import { bridge, type PictureRequest } from '../../../platform/bridge.ts'
import { pictureForm } from './pictureForm.ts'

export interface NewPicture {
  content: Blob
  /** Empty where the camera names none. */
  name: string
  isChosenFile: boolean
}

/** Calls back unless the user cancels. */
export function takePicture(source: PictureRequest['source'], onPicture: (picture: NewPicture) => void): void {
  const device = bridge()
  if (!device) {
    chooseFile(onPicture)
    return
  }
  const { cameraAnswers: answer, longestSide } = pictureForm()
  const onFailure = (error: unknown) => console.error('error: ', error)
  const onAnswer = (address: string) => {
    if (answer === 'dataAddress') {
      onPicture({ content: base64toBlob(address.split('base64,').at(-1)!), name: '', isChosenFile: false })
      return
    }
    device.readFile(
      address,
      file => onPicture({ content: new Blob([file], { type: file.type }), name: file.name, isChosenFile: false }),
      error => console.error('error while retrieving image file.', error),
    )
  }
  device.takePicture({ source, quality: 50, longestSide, answer }, onAnswer, onFailure)
}

function chooseFile(onPicture: (picture: NewPicture) => void): void {
  const chooser = document.createElement('input')
  chooser.type = 'file'
  chooser.name = 'file'
  chooser.accept = 'image/*'
  chooser.setAttribute('test_upload', 'true')
  chooser.addEventListener('change', async () => {
    const file = chooser.files?.[0]
    if (!file) return
    try {
      // Read now: the file may have changed or gone by the time it is sent.
      const content = new Blob([await file.arrayBuffer()], { type: file.type })
      onPicture({ content, name: file.name, isChosenFile: true })
    } catch (error) {
      console.error('error while retrieving image file.', error)
    }
  })
  chooser.click()
}

function base64toBlob(base64: string, type = ''): Blob {
  return new Blob([Uint8Array.from(atob(base64), character => character.charCodeAt(0))], { type })
}

/** From 1 to 99999. */
const drawNumber = () => Math.floor(Math.random() * 99_999) + 1

/** The form in which a picture is uploaded. A blob of its own, since a chosen file would bring its name along. */
export function uploadForm({ content, name, isChosenFile }: NewPicture): FormData {
  const { nameGets, sendsParentId } = pictureForm()
  const time = nameGets === 'nothing' ? '' : formatDate(new Date(), 'yyyyMMddHHmm')
  const addition = nameGets === 'timeAndNumber' ? `${time}_${drawNumber()}` : time
  const form = new FormData()
  form.append('file', content)
  form.append('fileSize', String(content.size))
  form.append('fileName', pictureName(name, addition))
  if (isChosenFile && sendsParentId) form.append('parentId', '0')
  return form
}

/** The addition stands before the first dot. */
function pictureName(name: string, addition: string): string {
  const [stem = '', ...endings] = name.split('.')
  return [stem + addition, ...(endings.length > 0 ? endings : ['jpeg'])].join('.')
}
