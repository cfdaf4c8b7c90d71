/**
 * Simulates the phone's bridge in a desktop browser. Only the build for the demo and the tests contains this script.
 * `?bridge` in the page's URL enables the bridge in the current tab. `?bridge=nolock` simulates a device without a
 * screen lock.
 */
import type { Bridge, FilePlace, SecureStore } from './bridge.ts'
import { createSimulatedDatabase } from './simulatedDatabase.ts'

const modeKey = 'simulatedBridge'
/** Milliseconds until a callback runs, because real devices don't respond immediately either. */
const responseDelay = 50

const requestedMode = new URLSearchParams(location.search).get('bridge')
if (requestedMode !== null) sessionStorage.setItem(modeKey, requestedMode)
const mode = sessionStorage.getItem(modeKey)
if (mode !== null) window.bridge = createSimulatedBridge({ hasScreenLock: mode !== 'nolock' })

function createSimulatedBridge({ hasScreenLock }: { hasScreenLock: boolean }): Bridge {
  const ready = new Promise(resolve => setTimeout(resolve, responseDelay))
  return {
    onDeviceReady: callback => void ready.then(callback),
    openSecureStore(service, onSuccess, onFailure) {
      respondLater(() => (hasScreenLock ? onSuccess() : onFailure('The device has no screen lock.')))
      return createSecureStore(service)
    },
    scanBarcode: onSuccess => respondLater(() => onSuccess(prompt('The text of the barcode:') ?? '')),
    takePicture({ answer }, onSuccess, onFailure) {
      const picture = drawPicture()
      if (answer === 'dataAddress') respondLater(() => onSuccess(picture))
      else savePicture(picture).then(onSuccess, onFailure)
    },
    readFile(fileUrl, onSuccess, onFailure) {
      const file = takenPictures.get(fileUrl)
      respondLater(() => (file ? onSuccess(file) : onFailure(`There is no file at ${fileUrl}.`)))
    },
    writeFile(file, onSuccess, onFailure) {
      write(file, file.content).then(() => onSuccess(URL.createObjectURL(file.content)), onFailure)
    },
    getFile(place, onSuccess, onFailure) {
      fileHandleOf(place)
        .then(handle => handle.getFile())
        .then(onSuccess, onFailure)
    },
    removeFile(place, onSuccess, onFailure) {
      remove(place).then(onSuccess, onFailure)
    },
    openFile(fileUrl, _mimeType, onSuccess) {
      window.open(fileUrl)
      respondLater(onSuccess)
    },
    openDatabase(name) {
      const place: FilePlace = { storage: 'persistent', folder: 'databases', name }
      return createSimulatedDatabase({
        read: async () => (await fileHandleOf(place)).getFile(),
        write: content => write(place, content),
      })
    },
    openInBrowser: url => void window.open(url, '_blank', 'noopener'),
    onBackButton(handler) {
      const onEscape = (event: KeyboardEvent) => {
        if (event.key === 'Escape') handler()
      }
      document.addEventListener('keydown', onEscape)
      return () => document.removeEventListener('keydown', onEscape)
    },
  }
}

function respondLater(callback: () => void): void {
  setTimeout(callback, responseDelay)
}

function createSecureStore(service: string): SecureStore {
  const keyOf = (key: string) => `simulatedBridge.${service}.${key}`
  return {
    get(onSuccess, onFailure, key) {
      const value = localStorage.getItem(keyOf(key))
      respondLater(() => (value === null ? onFailure(`There is no ${key}.`) : onSuccess(value)))
    },
    set(onSuccess, _onFailure, key, value) {
      localStorage.setItem(keyOf(key), value)
      respondLater(() => onSuccess(key))
    },
    remove(onSuccess, _onFailure, key) {
      localStorage.removeItem(keyOf(key))
      respondLater(() => onSuccess(key))
    },
  }
}

/** Returns a folder of the simulated device. Its files are stored in the browser's origin private file system. */
async function folderOf({ storage, folder }: FilePlace): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory()
  const storageFolder = await root.getDirectoryHandle(storage, { create: true })
  return folder === '' ? storageFolder : storageFolder.getDirectoryHandle(folder, { create: true })
}

async function fileHandleOf(place: FilePlace): Promise<FileSystemFileHandle> {
  return (await folderOf(place)).getFileHandle(place.name, { create: true })
}

async function write(place: FilePlace, content: Blob): Promise<void> {
  const writable = await (await fileHandleOf(place)).createWritable()
  await writable.write(content)
  await writable.close()
}

async function remove(place: FilePlace): Promise<void> {
  // `removeEntry` fails if the file doesn't exist, so this creates it first.
  await fileHandleOf(place)
  await (await folderOf(place)).removeEntry(place.name)
}

const takenPictures = new Map<string, File>()

async function savePicture(picture: string): Promise<string> {
  const content = await (await fetch(picture)).blob()
  const url = URL.createObjectURL(content)
  takenPictures.set(url, new File([content], `simulated-${takenPictures.size + 1}.jpg`, { type: content.type }))
  return url
}

/** Draws a picture for the simulated camera. A random colour and the current time make each picture different. */
function drawPicture(): string {
  const canvas = document.createElement('canvas')
  canvas.width = 640
  canvas.height = 480
  const context = canvas.getContext('2d')!
  context.fillStyle = `hsl(${Math.random() * 360} 45% 60%)`
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.fillStyle = 'white'
  context.font = '48px sans-serif'
  context.fillText(new Date().toLocaleTimeString(), 40, 240)
  return canvas.toDataURL('image/jpeg')
}
