import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Bridge } from '../platform/bridge.ts'
import { getMimeTypeFromFileName, saveAndOpenFile } from './files.ts'
import { framework } from './framework.ts'

type WriteFile = Bridge['writeFile']
const writeFile = vi.fn<WriteFile>((file, onSuccess) => onSuccess(`file:///tmp/${file.folder}/${file.name}`))
const openFile = vi.fn<Bridge['openFile']>()

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'info').mockImplementation(() => {})
  window.bridge = { writeFile, openFile } as unknown as Bridge
})

afterEach(() => {
  delete window.bridge
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.clearAllMocks()
})

test('saves a document, then opens it in the app for its type', async () => {
  const onSaved = vi.fn()
  saveAndOpenFile('data:application/pdf;base64,w6Q=', 'report.pdf').done(onSaved)
  const [file] = writeFile.mock.calls[0]!
  expect([...new Uint8Array(await file.content.arrayBuffer())]).toEqual([0xc3, 0xa4])
  vi.advanceTimersByTime(99)
  expect(openFile).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  const address = 'file:///tmp/Tandrel/report.pdf'
  expect(openFile.mock.calls[0]!.slice(0, 2)).toEqual([address, 'application/pdf'])
  expect(onSaved).toHaveBeenCalledWith(address)

  const alert = vi.spyOn(window, 'alert').mockImplementation(() => {})
  openFile.mock.calls[0]![3]('no program')
  expect(alert).toHaveBeenCalledWith('Unable to open file')
})

test("before framework 2.2, accepts the document's content with one character for each byte", async () => {
  vi.spyOn(framework, 'atLeast').mockReturnValue(false)
  // In such text, the bytes from 128 on are characters from U+F780 on.
  saveAndOpenFile('%PDF\uf7c3\u00a4', 'report.pdf')
  const [{ content }] = writeFile.mock.calls[0]!
  expect([...new Uint8Array(await content.arrayBuffer())]).toEqual([0x25, 0x50, 0x44, 0x46, 0xc3, 0xa4])
})

test.each([
  ['../../etc/a\\b\n.txt', '.._.._etc_a_b_.txt'],
  ['..', 'file'],
  ['', 'file'],
  ['Årsplan 2025 (v2).pdf', 'Årsplan 2025 (v2).pdf'],
])('saves a document that the server names %j as %j', (fileName, name) => {
  saveAndOpenFile('data:;base64,', fileName)
  expect(writeFile.mock.calls[0]![0]).toMatchObject({ storage: 'temporary', folder: 'Tandrel', name })
})

test("fails and opens nothing if the document can't be written or decoded", () => {
  const onFailure = vi.fn()
  writeFile.mockImplementationOnce((_file, _onSuccess, onFailure) => onFailure('disk full'))
  saveAndOpenFile('data:;base64,QQ==', 'a.txt').fail(onFailure)
  saveAndOpenFile('data:;base64,?', 'a.txt').fail(onFailure)
  saveAndOpenFile('<html>', 'a.txt').fail(onFailure)
  vi.runAllTimers()
  expect(onFailure).toHaveBeenCalledTimes(3)
  expect(onFailure).toHaveBeenCalledWith('disk full')
  expect(openFile).not.toHaveBeenCalled()
})

test('throws an error in a desktop browser', () => {
  delete window.bridge
  expect(() => saveAndOpenFile('data:;base64,QQ==', 'a.txt')).toThrow(
    expect.objectContaining({ code: -1401, message: 'unable to save file' }),
  )
})

test('finds the MIME type by the extension, which must be in lower case', () => {
  const names = ['photo.jpe', 'book.xlw', 'photo.JPG', 'letter.docx', 'readme']
  expect(names.map(getMimeTypeFromFileName)).toEqual([
    'image/jpeg',
    'application/vnd.ms-excel',
    'text/plain',
    'text/plain',
    'text/plain',
  ])
})
