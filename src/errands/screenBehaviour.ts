/** How the screen of an errand looks and behaves in the framework version of the page. */

import { framework } from '../core/framework.ts'
import { behaviourAt } from '../core/versions.ts'

interface ScreenBehaviour {
  /**
   * Whether the errand's `usePictureButton` and `useUnreadButton` can hide the pictures and the button "Mark unread".
   */
  errandCanHideParts: boolean
  /** Which errands have flows: only unfinished ones, only those that have a field `finished`, or all errands. */
  errandsWithFlows: 'unfinished' | 'finishedIsKnown' | 'all'
  /** Whether an errand only offers the flows for its status, finished or unfinished. Otherwise, it offers all flows. */
  flowsDependOnFinished: boolean
  /** Whether a popup explains why the server refused a flow. */
  explainsRefusals: boolean
  /** How long it takes to scroll to the field that the server refused, in milliseconds. */
  scrollTime: number
  hasCommentButton: boolean
  /** Whether the comment button goes back to the comments if the user came from there. */
  returnsToComments: boolean
  /** Whether only users who may view comments get the comment button. */
  checksCommentPermission: boolean
  /** Whether the separator is above the group of the unread and comment buttons, or below it. */
  buttonSeparator: 'above' | 'below'
  /** The classes of the group with the unread and comment buttons. */
  buttonGroupClass: string | undefined
  /** Whether the buttons of the flows are in the same group as the unread and comment buttons. */
  hasSingleButtonGroup: boolean
  /** How the server stores the pictures of errands. */
  pictures: 'galleryImages' | 'documentFiles'
  /** Whether the picture viewer offers tags for inspections. */
  tagsInspections: boolean
  /**
   * The element to which `initDocuments` adds the documents: its argument, or `getDocumentContent()` of the controller.
   */
  documentContainerFrom: 'argument' | 'controller'
  /** Whether the fields of an error report scroll in an element with the id `errandGrid`. */
  errorReportHasGrid: boolean
}

export const screenBehaviour = () =>
  behaviourAt<ScreenBehaviour>(
    {
      '1.35': {
        errandCanHideParts: false,
        errandsWithFlows: 'unfinished',
        flowsDependOnFinished: false,
        explainsRefusals: false,
        scrollTime: 2000,
        hasCommentButton: false,
        returnsToComments: false,
        checksCommentPermission: false,
        buttonSeparator: 'above',
        buttonGroupClass: 'flowButtonGroup marginTop',
        hasSingleButtonGroup: false,
        pictures: 'galleryImages',
        tagsInspections: false,
        documentContainerFrom: 'controller',
        errorReportHasGrid: false,
      },
      '1.38': { tagsInspections: true },
      '2.0': { errandCanHideParts: true, errandsWithFlows: 'finishedIsKnown', flowsDependOnFinished: true },
      '2.2': {
        errandsWithFlows: 'all',
        explainsRefusals: true,
        scrollTime: 700,
        pictures: 'documentFiles',
        documentContainerFrom: 'argument',
        errorReportHasGrid: true,
      },
      '2.3': { hasCommentButton: true, buttonSeparator: 'below', buttonGroupClass: undefined },
      '2.5': { returnsToComments: true },
      '2.6': { checksCommentPermission: true, hasSingleButtonGroup: true },
    },
    framework,
  )
