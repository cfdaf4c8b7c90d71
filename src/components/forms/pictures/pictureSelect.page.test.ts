import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../../theme.css'
import { type FakeServer, startFakeServer } from '../../../../test/fakeServer.ts'
import { setFrameworkVersion } from '../../../../test/frameworkVersion.ts'
import { hooks } from '../../../core/hooks.ts'
import type { Bridge } from '../../../platform/bridge.ts'
import { emptyElement } from '../../elements.ts'
import { pageContainer } from '../../frame/pageContainer.ts'
import { type ImageOption, type PictureSelectOptions, pictureSelect } from './pictureSelect.ts'

let server: FakeServer

beforeEach(() => {
  server = startFakeServer()
  document.body.innerHTML = '<div data-role="pageContainer"><div data-role="page" data-name="form"></div></div>'
  pageContainer(document.body.firstElementChild)
  pageContainer(document.body.firstElementChild, 'activatePage', 'form')
})

afterEach(() => {
  delete window.bridge
  delete hooks.offlineDataManager
  vi.restoreAllMocks()
})

const strip = () => document.querySelector('.pictureSelectImageContainer')!
const thumbnails = () => [...strip().querySelectorAll('img')]
const ids = () => thumbnails().map(image => image.getAttribute('galleryImageFileId'))
const contents = () => thumbnails().map(({ src }) => src && atob(src.split('base64,')[1]!))
const press = (name: 'camera' | 'picture') =>
  document.querySelector(`[id$="_${name}Button"]`)!.dispatchEvent(new MouseEvent('click'))

/** Creates the component outside the document and then adds it to the page, as the screen of an errand does. */
function newSelect(options: PictureSelectOptions): HTMLElement {
  const element = document.createElement('div')
  pictureSelect(element, options)
  document.querySelector('[data-role="page"]')!.append(element)
  return element
}

const dataAddress = (content: string) => `data:image/png;base64,${btoa(content)}`

/** Simulates a phone whose camera returns a picture with this content. Returns the requests to the camera. */
function simulatePhone(content: string, fileName = '') {
  const requests: unknown[] = []
  window.bridge = {
    takePicture(request, onSuccess) {
      requests.push(request)
      onSuccess(dataAddress(content))
    },
    readFile: (_address, onSuccess) => onSuccess(new File([content], fileName)),
    onBackButton: () => () => {},
  } satisfies Partial<Bridge> as unknown as Bridge
  return requests
}

const asksBeforeLeaving = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }))

/** Makes the next file chooser return the file. */
function chooseNextFile(file: File): void {
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementationOnce(function (this: HTMLInputElement) {
    const files = new DataTransfer()
    files.items.add(file)
    this.files = files.files
    this.dispatchEvent(new Event('change'))
  })
}

test('shows pictures in the order of their ids, whenever they arrive', async () => {
  const onClick = vi.fn()
  const pictures: ImageOption[] = [12, '3', undefined, 7, '5_1'].map(galleryImageFileId => ({
    galleryImageFileId,
    ...(galleryImageFileId === undefined && { src: dataAddress('none') }),
  }))
  newSelect({ fnGetImages: show => show(pictures), fnOnClick: (_event, picture) => onClick(picture) })
  expect(ids()).toEqual([null, '3', '7', '12', '5_1'])
  for (const id of ['5_1', 12, 7, 3]) server.respond(`/galleryimagefile/${id}/thumbnail/data`, `picture ${id}`)
  await expect.poll(contents).toEqual(['none', 'picture 3', 'picture 7', 'picture 12', 'picture 5_1'])
  thumbnails()[3]!.click()
  expect(onClick).toHaveBeenCalledWith({ galleryImageFileId: 12, src: thumbnails()[3]!.src })
})

test.each([
  ['photo.final.png', /^photo\d{12}_[1-9]\d{0,4}\.final\.png$/],
  ['scan', /^scan\d{12}_[1-9]\d{0,4}\.jpeg$/],
  ['.profile', /^\d{12}_[1-9]\d{0,4}\.profile$/],
])('uploads the file %s with a unique name', async (name, expected) => {
  const forms: FormData[] = []
  newSelect({
    fnUploadImage(form, onSuccess) {
      forms.push(form)
      onSuccess()
    },
  })
  chooseNextFile(new File(['12345'], name, { type: 'image/png' }))
  press('picture')
  await expect.poll(() => forms.length).toBe(1)
  const { file, fileName, ...rest } = Object.fromEntries(forms[0]!)
  expect(fileName).toMatch(expected)
  expect(rest).toEqual({ fileSize: '5', parentId: '0' })
  expect(file).toMatchObject({ name: 'blob', type: 'image/png', size: 5 })
})

test('asks before the page is left while a chosen file is being read', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  let failToRead!: (error: Error) => void
  vi.spyOn(Blob.prototype, 'arrayBuffer').mockReturnValue(
    new Promise((_resolve, reject) => {
      failToRead = reject
    }),
  )
  newSelect({})
  chooseNextFile(new File(['12345'], 'photo.png'))
  press('picture')
  expect(asksBeforeLeaving()).toBe(true)
  failToRead(new Error('The phone is offline.'))
  await expect.poll(asksBeforeLeaving).toBe(false)
})

test('keeps a picture whose upload fails, and tries again on a tap or when the strip is removed', async () => {
  const requests = simulatePhone('new')
  const stored: ImageOption[] = []
  const uploads: [FormData, () => void, () => void][] = []
  const element = newSelect({
    fnGetImages: show => show([...stored]),
    fnUploadImage: (...upload) => uploads.push(upload),
  })
  press('camera')
  uploads[0]![2]()
  expect(asksBeforeLeaving()).toBe(true)
  expect(document.querySelector('[data-role="popup"]')!.textContent).toContain('An error occured')
  stored.push({ galleryImageFileId: 1, src: dataAddress('old') })
  pictureSelect(element, 'refresh')
  expect([...strip().children].map(({ className }) => className)).toEqual([
    'pictureSelectThumbnail',
    'unsentPicture failed',
  ])
  const unsent = strip().lastElementChild as HTMLElement
  unsent.click()
  unsent.click()
  expect([uploads.length, uploads[1]![0]]).toEqual([2, uploads[0]![0]])
  stored.push({ galleryImageFileId: 2, src: dataAddress('new') })
  uploads[1]![1]()
  expect([contents(), asksBeforeLeaving()]).toEqual([['old', 'new'], false])
  expect(requests).toEqual([{ source: 'camera', quality: 50, longestSide: 2048, answer: 'dataAddress' }])
  expect([...uploads[0]![0].keys()]).toEqual(['file', 'fileSize', 'fileName'])

  press('camera')
  press('camera')
  uploads[2]![2]()
  emptyElement(element.parentElement!)
  uploads[3]![2]()
  expect(uploads.slice(4).map(([form]) => form)).toEqual([uploads[2]![0], uploads[3]![0]])
  for (const [, , fail] of uploads.slice(4)) fail()
  expect([uploads.length, asksBeforeLeaving()]).toEqual([6, false])
})

test('ignores the responses of an earlier load', () => {
  const callbacks: ((pictures: ImageOption[]) => void)[] = []
  const element = newSelect({ fnGetImages: callback => callbacks.push(callback) })
  pictureSelect(element, 'refresh')
  callbacks[1]!([{ galleryImageFileId: 2, src: 'data:,' }])
  callbacks[0]!([])
  expect(ids()).toEqual(['2'])
  callbacks[1]!([{ galleryImageFileId: 3, src: 'data:,' }])
  expect(ids()).toEqual(['3'])
})

test('loads thumbnails from the device with offlineSupport, and those with a web URL by their id', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const get = vi.fn((id, _query, onSuccess) => onSuccess(id === 3 ? undefined : dataAddress(`kept ${id}`)))
  hooks.offlineDataManager = { dataSources: { galleryImageFile: { thumbnail: { data: { get } } } } }
  const fnGetImages = (callback: (pictures: ImageOption[]) => void) =>
    callback([
      { galleryImageFileId: '1_1' },
      { galleryImageFileId: 2, src: 'http://data.test/2' },
      { galleryImageFileId: 3 },
    ])
  const element = newSelect({ fnGetImages, offlineSupport: true, readonly: true })
  server.respond('/galleryimagefile/2/thumbnail/data', 'fetched')
  await expect.poll(contents).toEqual(['fetched', '', 'kept 1_1'])
  expect([warn.mock.calls.length, element.querySelectorAll('input').length]).toEqual([1, 0])
  newSelect({ fnGetImages: callback => callback([{ galleryImageFileId: 3 }]), offlineSupport: 'true' as never })
  expect(get).toHaveBeenCalledTimes(2)
})

test.each([
  ['1.21', 'IMG_0042.JPG', 'IMG_0042.JPG', 'photo.final.png', undefined],
  ['1.23', 'IMG_0042.JPG', 'IMG_0042.JPG', 'photo.final.png', 2048],
  ['1.24', '', 'D.jpeg', 'photoD.final.png', 2048],
  ['1.30', '', 'D.jpeg', 'photoD.final.png', 2048],
  ['1.34', '', 'D_N.jpeg', 'photoD_N.final.png', 2048],
])(
  'framework %s uploads a picture from the camera, %j, as %s, and a chosen file as %s',
  async (version, cameraFileName, nameOfCameraPicture, nameOfChosenFile, size) => {
    setFrameworkVersion(version)
    const names: string[] = []
    const fnUploadImage = (form: FormData) => {
      const [number] = String(form.get('fileName')).match(/(?<=\d{12}_)[1-9]\d*/) ?? ['-']
      names.push(
        String(form.get('fileName'))
          .replace(/\d{12}/, 'D')
          .replace(number, 'N'),
      )
    }
    const requests = simulatePhone('new', cameraFileName)
    newSelect({ fnUploadImage })
    press('camera')
    delete window.bridge
    chooseNextFile(new File(['12345'], 'photo.final.png'))
    press('picture')
    await expect.poll(() => names).toEqual([nameOfCameraPicture, nameOfChosenFile])
    expect(requests).toMatchObject([{ longestSide: size, answer: cameraFileName ? 'fileAddress' : 'dataAddress' }])
  },
)

test('before framework 1.35, thumbnails are in the order in which they arrive, without those that fail', async () => {
  setFrameworkVersion('1.34')
  const given = { src: dataAddress('http'), galleryImageFileId: 1 }
  const listed = (...pictures: ImageOption[]) =>
    newSelect({ fnGetImages: show => show([{ galleryImageFileId: 5 }, given, { galleryImageFileId: 3 }, ...pictures]) })
  vi.spyOn(console, 'error').mockReturnValue()
  newSelect({ fnGetImages: show => show([5, 4, 3].map(galleryImageFileId => ({ galleryImageFileId })).concat(given)) })
  for (const [id, response] of [
    [3, 'three'],
    [4, 500],
    [5, 'five'],
  ] as const) {
    server.respond(`/galleryimagefile/${id}/thumbnail/data`, response)
  }
  await expect.poll(contents).toEqual(['http', 'three', 'five'])
  expect(() => listed({ src: 'http://data.test/2' })).toThrow('Deprecated use')
})

test('framework 1.20 shows one picture until the user clears it', async () => {
  setFrameworkVersion('1.20')
  simulatePhone('only', 'only.jpg')
  const element = newSelect({})
  const shown = () => [...element.querySelectorAll('input, img')].map(part => part.getClientRects().length > 0)
  expect(shown()).toEqual([true, true, false, false])
  press('camera')
  expect(shown()).toEqual([false, false, true, true])
  pictureSelect(element, 'clearSelectedPicture')
  expect([shown(), element.querySelector('img')!.hasAttribute('src')]).toEqual([[true, true, false, false], false])
})
