/**
 * Simulates the phone's bridge in a desktop browser. Only the build for the demo and the tests contains it. `?bridge`
 * in the page's address turns it on for the tab; `?bridge=nolock` simulates a device without a screen lock.
 */
import type { Bridge, FilePlace, SecureStore } from './bridge.ts'
import { simulatedDatabase } from './simulatedDatabase.ts'

const modeKey = 'simulatedBridge'
/** Milliseconds until a callback runs: real devices don't respond immediately either. */
const responseDelay = 50

const asked = new URLSearchParams(location.search).get('bridge')
if (asked !== null) sessionStorage.setItem(modeKey, asked)
const mode = sessionStorage.getItem(modeKey)
if (mode !== null) window.bridge = simulatedBridge({ hasScreenLock: mode !== 'nolock' })

function simulatedBridge({ hasScreenLock }: { hasScreenLock: boolean }): Bridge {
  const ready = new Promise(resolve => setTimeout(resolve, responseDelay))
  return {
    onDeviceReady: callback => void ready.then(callback),
    openSecureStore(service, onSuccess, onFailure) {
      later(() => (hasScreenLock ? onSuccess() : onFailure('The device has no screen lock.')))
      return secureStore(service)
    },
    scanBarcode: onSuccess => later(() => onSuccess(prompt('The text of the barcode:') ?? '')),
    takePicture({ answer }, onSuccess, onFailure) {
      const picture = drawPicture()
      if (answer === 'dataAddress') later(() => onSuccess(picture))
      else savePicture(picture).then(onSuccess, onFailure)
    },
    readFile(fileAddress, onSuccess, onFailure) {
      const file = takenPictures.get(fileAddress)
      later(() => (file ? onSuccess(file) : onFailure(`There is no file at ${fileAddress}.`)))
    },
    writeFile(file, onSuccess, onFailure) {
      write(file, file.content).then(() => onSuccess(URL.createObjectURL(file.content)), onFailure)
    },
    getFile(place, onSuccess, onFailure) {
      handleOf(place)
        .then(handle => handle.getFile())
        .then(onSuccess, onFailure)
    },
    removeFile(place, onSuccess, onFailure) {
      remove(place).then(onSuccess, onFailure)
    },
    openFile(fileAddress, _mimeType, onSuccess) {
      window.open(fileAddress)
      later(onSuccess)
    },
    openDatabase(name) {
      const place: FilePlace = { storage: 'persistent', folder: 'databases', name }
      return simulatedDatabase({
        read: async () => (await handleOf(place)).getFile(),
        write: content => write(place, content),
      })
    },
    openInBrowser: address => void window.open(address, '_blank', 'noopener'),
    onBackButton(handler) {
      const onEscape = (event: KeyboardEvent) => {
        if (event.key === 'Escape') handler()
      }
      document.addEventListener('keydown', onEscape)
      return () => document.removeEventListener('keydown', onEscape)
    },
  }
}

function later(report: () => void): void {
  setTimeout(report, responseDelay)
}

function secureStore(service: string): SecureStore {
  const nameOf = (key: string) => `simulatedBridge.${service}.${key}`
  return {
    get(onSuccess, onFailure, key) {
      const value = localStorage.getItem(nameOf(key))
      later(() => (value === null ? onFailure(`There is no ${key}.`) : onSuccess(value)))
    },
    set(onSuccess, _onFailure, key, value) {
      localStorage.setItem(nameOf(key), value)
      later(() => onSuccess(key))
    },
    remove(onSuccess, _onFailure, key) {
      localStorage.removeItem(nameOf(key))
      later(() => onSuccess(key))
    },
  }
}

/** Returns a folder of the simulated device. Its files are stored in the browser's origin private file system. */
async function folderOf({ storage, folder }: FilePlace): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory()
  const storageFolder = await root.getDirectoryHandle(storage, { create: true })
  return folder === '' ? storageFolder : storageFolder.getDirectoryHandle(folder, { create: true })
}

async function handleOf(place: FilePlace): Promise<FileSystemFileHandle> {
  return (await folderOf(place)).getFileHandle(place.name, { create: true })
}

async function write(place: FilePlace, content: Blob): Promise<void> {
  const writable = await (await handleOf(place)).createWritable()
  await writable.write(content)
  await writable.close()
}

async function remove(place: FilePlace): Promise<void> {
  // `removeEntry` fails if the file doesn't exist, so this creates it first.
  await handleOf(place)
  await (await folderOf(place)).removeEntry(place.name)
}

const takenPictures = new Map<string, File>()

async function savePicture(picture: string): Promise<string> {
  const content = await (await fetch(picture)).blob()
  const address = URL.createObjectURL(content)
  takenPictures.set(address, new File([content], `simulated-${takenPictures.size + 1}.jpg`, { type: content.type }))
  return address
}

/** Draws a picture for the simulated camera. Its random colour and the time distinguish it from others. */
function drawPicture(): string {
  const canvas = document.createElement('canvas')
  canvas.width = 640
  canvas.height = 480
  const picture = canvas.getContext('2d')!
  picture.fillStyle = `hsl(${Math.random() * 360} 45% 60%)`
  picture.fillRect(0, 0, canvas.width, canvas.height)
  picture.fillStyle = 'white'
  picture.font = '48px sans-serif'
  picture.fillText(new Date().toLocaleTimeString(), 40, 240)
  return canvas.toDataURL('image/jpeg')
}
