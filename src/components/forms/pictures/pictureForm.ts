/**
 * The features of the picture select in the page's framework version, and the way in which it takes and uploads
 * pictures.
 */
import { framework } from '../../../core/framework.ts'
import { type FormByVersion, formAt } from '../../../core/versions.ts'

export interface PictureForm {
  /**
   * Whether the picture select shows all pictures of a record in a strip and uploads new ones. Otherwise it shows a
   * single picture, which isn't uploaded (`singlePicture.ts`).
   */
  hasStrip: boolean
  /**
   * Whether the strip loads thumbnails by the ids of the pictures. Otherwise, the page must provide their addresses.
   */
  loadsThumbnails: boolean
  /**
   * The order of the thumbnails: that of the page's list, that in which they are loaded, or that of the pictures' ids.
   */
  thumbnailOrder: 'asGiven' | 'byArrival' | 'byId'
  canRefresh: boolean
  /** The result of the phone's camera: the address of a file on the device, or a data URL with the picture. */
  cameraResult: 'fileAddress' | 'dataAddress'
  /** The maximum width and height of pictures from the phone's camera, in pixels. */
  longestSide?: number
  /** The suffix in the names of uploaded files. It makes each name unique. */
  fileNameSuffix: 'none' | 'time' | 'timeAndNumber'
  hasPaddingBox: boolean
  /** Whether the upload of a file from the file chooser contains the field `parentId`. */
  sendsParentId: boolean
  /**
   * The values of `src` that count as web addresses. The strip can't show them, because the server requires headers
   * that identify the user.
   */
  webAddress: RegExp
  /** Whether a web address is an error. Otherwise, the strip loads the thumbnail by its id instead. */
  rejectsWebAddresses: boolean
  canBeReadonly: boolean
  /** Whether the option `offlineSupport` loads thumbnails from the device if there is no network. */
  supportsOffline: boolean
}

const oldestForm: PictureForm = {
  hasStrip: false,
  loadsThumbnails: false,
  thumbnailOrder: 'asGiven',
  canRefresh: false,
  cameraResult: 'fileAddress',
  fileNameSuffix: 'none',
  hasPaddingBox: false,
  sendsParentId: false,
  // Data URLs can contain these letters by chance.
  webAddress: /^(?!data:).*http/,
  rejectsWebAddresses: true,
  canBeReadonly: false,
  supportsOffline: false,
}

const formByVersion: FormByVersion<PictureForm> = {
  '1.20': oldestForm,
  '1.21': { hasStrip: true },
  '1.22': { canRefresh: true, longestSide: 2048, hasPaddingBox: true },
  '1.23': { loadsThumbnails: true, thumbnailOrder: 'byArrival' },
  '1.24': { cameraResult: 'dataAddress', fileNameSuffix: 'time', hasPaddingBox: false },
  '1.30': { hasPaddingBox: true },
  '1.31': { fileNameSuffix: 'timeAndNumber', hasPaddingBox: false },
  '1.35': { thumbnailOrder: 'byId', supportsOffline: true },
  '2.2': { sendsParentId: true },
  '2.4': { webAddress: /^http/, rejectsWebAddresses: false },
  '2.5': { canBeReadonly: true },
}

export const pictureForm = () => formAt(formByVersion, framework)
