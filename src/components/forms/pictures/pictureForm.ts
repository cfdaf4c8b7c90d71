/** How the choosing of pictures changed over the framework's versions. */
import { framework } from '../../../core/framework.ts'
import { type FormByVersion, formAt } from '../../../core/versions.ts'

export interface PictureForm {
  /** One picture on show, which nobody uploads; later a strip of all that a record has. */
  hasStrip: boolean
  /**
   * Where the strip has its pictures from: from the list as it comes; fetched, each shown when it arrives; or fetched into
   * places that stand in the order of their ids.
   */
  strip: 'given' | 'arriving' | 'sorted'
  canRefresh: boolean
  cameraAnswers: 'fileAddress' | 'dataAddress'
  longestSide?: number
  /** What is added to a picture's name, so that no two are alike. */
  nameGets: 'nothing' | 'time' | 'timeAndNumber'
  hasPaddingBox: boolean
  /** A chosen file goes out with the id of no parent. */
  sendsParentId: boolean
  /** The strip ends where a source is a web address; later it is fetched by its id. */
  refusesWebAddresses: boolean
  canBeReadonly: boolean
  /** The device's own thumbnails can be shown without a network. */
  worksOffline: boolean
}

const oldest: PictureForm = {
  hasStrip: false,
  strip: 'given',
  canRefresh: false,
  cameraAnswers: 'fileAddress',
  nameGets: 'nothing',
  hasPaddingBox: false,
  sendsParentId: false,
  refusesWebAddresses: true,
  canBeReadonly: false,
  worksOffline: false,
}

const steps: FormByVersion<PictureForm> = {
  '1.20': oldest,
  '1.21': { hasStrip: true },
  '1.22': { canRefresh: true, longestSide: 2048, hasPaddingBox: true },
  '1.23': { strip: 'arriving' },
  '1.24': { cameraAnswers: 'dataAddress', nameGets: 'time', hasPaddingBox: false },
  '1.30': { hasPaddingBox: true },
  '1.31': { nameGets: 'timeAndNumber', hasPaddingBox: false },
  '1.35': { strip: 'sorted', worksOffline: true },
  '2.2': { sendsParentId: true },
  '2.4': { refusesWebAddresses: false },
  '2.5': { canBeReadonly: true },
}

export const pictureForm = () => formAt(steps, framework)
