/** The features that the picture select has in each framework version, and how it takes and uploads pictures there. */
import { framework } from '../../../core/framework.ts'
import { type BehaviourByVersion, behaviourAt } from '../../../core/versions.ts'

interface PictureBehaviour {
  /**
   * Whether the picture select shows all pictures of a record in a strip, and uploads new pictures. Otherwise, it shows
   * a single picture and uploads nothing (see `singlePicture.ts`).
   */
  showsStrip: boolean
  /** Whether thumbnails without a URL are loaded by the ids of their pictures. */
  loadsThumbnails: boolean
  /** The order of the thumbnails: as in the page's list, as they are loaded, or by the ids of their pictures. */
  thumbnailOrder: 'asListed' | 'asLoaded' | 'byId'
  canRefresh: boolean
  /** What the phone's camera returns: the URL of a file on the device, or a data URL that contains the picture. */
  cameraResult: 'fileAddress' | 'dataAddress'
  /** The maximum width and height of pictures from the phone's camera, in pixels. */
  longestSide?: number
  /** What is added to the names of uploaded files to make them unique: nothing, the time, or also a random number. */
  fileNameSuffix: 'none' | 'time' | 'timeAndNumber'
  usesPaddingBox: boolean
  /** Whether uploads from a browser's file chooser contain the field `parentId`. */
  sendsParentId: boolean
  /**
   * Matches web URLs in the field `src` of a picture. Thumbnails can't be loaded from these URLs, because the server
   * requires headers that identify the user.
   */
  webUrlPattern: RegExp
  /** Whether a web URL causes an error. Otherwise, the thumbnail is loaded by the id of the picture instead. */
  rejectsWebUrls: boolean
  canBeReadonly: boolean
  /** Whether thumbnails can be loaded from the device (see the option `offlineSupport`). */
  supportsOffline: boolean
}

const oldestBehaviour: PictureBehaviour = {
  showsStrip: false,
  loadsThumbnails: false,
  thumbnailOrder: 'asListed',
  canRefresh: false,
  cameraResult: 'fileAddress',
  fileNameSuffix: 'none',
  usesPaddingBox: false,
  sendsParentId: false,
  // Data URLs are excluded, because their encoded content can contain "http" by chance.
  webUrlPattern: /^(?!data:).*http/,
  rejectsWebUrls: true,
  canBeReadonly: false,
  supportsOffline: false,
}

const behaviourByVersion: BehaviourByVersion<PictureBehaviour> = {
  '1.20': oldestBehaviour,
  '1.21': { showsStrip: true },
  '1.22': { canRefresh: true, longestSide: 2048, usesPaddingBox: true },
  '1.23': { loadsThumbnails: true, thumbnailOrder: 'asLoaded' },
  '1.24': { cameraResult: 'dataAddress', fileNameSuffix: 'time', usesPaddingBox: false },
  '1.30': { usesPaddingBox: true },
  '1.31': { fileNameSuffix: 'timeAndNumber', usesPaddingBox: false },
  '1.35': { thumbnailOrder: 'byId', supportsOffline: true },
  '2.2': { sendsParentId: true },
  '2.4': { webUrlPattern: /^http/, rejectsWebUrls: false },
  '2.5': { canBeReadonly: true },
}

export const pictureBehaviour = () => behaviourAt(behaviourByVersion, framework)
