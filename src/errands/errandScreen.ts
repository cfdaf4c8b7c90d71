/** How the screens of errands differ between the framework's versions, and what their buttons leave behind. */
import type { ErrandDataInfo, ErrandField } from '../catalogue/records.ts'
import { componentState } from '../core/componentState.ts'
import { framework } from '../core/framework.ts'
import { formAt } from '../core/versions.ts'
import type { ErrandController } from './field.ts'

interface ScreenForm {
  /** The errand says whether it has the unread button and the pictures, and a flow whether it is for finished errands. */
  partsByErrand: boolean
  /** An errand that doesn't say whether it is finished has flows. */
  flowsWithoutFinished: boolean
  /** A refused flow tells why in a popup. */
  tellsRefusals: boolean
  /** How long it takes to scroll to the field that a refusal names. */
  scrollTime: number
  comments: 'none' | 'open' | 'openOrBack' | 'whereAllowed'
  /** The rule that sets the buttons apart stands above the first group, or below it. */
  buttonRule: 'above' | 'below'
  /** The flows stand in one group with the other buttons. */
  flowsJoinButtons: boolean
  pictures: 'galleryImages' | 'documentFiles'
  /** The picture viewer offers tags for inspections. */
  tagsInspections: boolean
}

export const screenForm = () =>
  formAt<ScreenForm>(
    {
      '1.35': {
        partsByErrand: false,
        flowsWithoutFinished: false,
        tellsRefusals: false,
        scrollTime: 2000,
        comments: 'none',
        buttonRule: 'above',
        flowsJoinButtons: false,
        pictures: 'galleryImages',
        tagsInspections: false,
      },
      '1.38': { tagsInspections: true },
      '2.0': { partsByErrand: true },
      '2.2': {
        flowsWithoutFinished: true,
        tellsRefusals: true,
        scrollTime: 700,
        pictures: 'documentFiles',
      },
      '2.3': { comments: 'open', buttonRule: 'below' },
      '2.5': { comments: 'openOrBack' },
      '2.6': { comments: 'whereAllowed', flowsJoinButtons: true },
    },
    framework,
  )

declare module '../core/records.ts' {
  interface ElementRecords {
    /** On what holds the buttons: the user wants to edit what is read-only otherwise. */
    forced_edit: boolean
    /** On the card: null when the errand's read mark is to be set anew. */
    old_readByUserInCurrentPhase: boolean | null
  }
}

type Container = HTMLElement | null | undefined

/** What the buttons need of an errand's controller. */
export interface ScreenController extends ErrandController {
  getPictureButtonsContent(): Container
  getButtonsContent(): Container
  setErrandContent(content: Container): this
  setPictureButtonsContent(content: Container): this
  setButtonsContent(content: Container): this
  loadErrandValues(errand: ErrandDataInfo, fields: ErrandField[], flowId?: undefined, forcedEdit?: boolean): unknown
  initPictureButton(errand: ErrandDataInfo): unknown
}

const cards = componentState<AbortSignal>('errandCard')

/** What is still on its way when an errand's card ends builds nothing any more, and calls nobody. */
export const lifeOf = (card: Element) => cards.startLifeOnce(card, life => life)

/** The strip of pictures with its rule: it is hidden while a dialog is open. */
export function pictureWrapperOf(controller: ScreenController): HTMLElement | null {
  const strip = controller.getPictureButtonsContent()?.querySelector('[data-role="pictureSelect"]')
  return strip?.parentElement ?? null
}

/** Everything on the screen that holds fields of the errand: its card, and the dialogs opened from it. */
export const contentsOf = ({ id }: ErrandDataInfo) => [
  ...document.querySelectorAll<HTMLElement>(`[data-errandid="${id}"]`),
]

/** What ends late moves the screen only while it shows the errand: the user may have left it. */
export const whileShown =
  <Arguments extends unknown[]>(errand: ErrandDataInfo, act: (...args: Arguments) => void) =>
  (...args: Arguments) => {
    if (contentsOf(errand).length > 0) act(...args)
  }
