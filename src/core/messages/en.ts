/**
 * The framework's English texts: the type of every language's table, and the text of every key that a language lacks.
 */
import type { Framework } from '../framework.ts'

/**
 * Derived from what `english` returns, so a key that is added, renamed or removed there changes
 * the type of every other table. `swedish` returns this type itself and stops compiling until it
 * has the same keys, while `norwegian` returns a `Translation` of it and may lack some. The object
 * isn't declared `as const`, so each text has the type `string` and a translation can use other
 * words.
 */
export type FrameworkTexts = ReturnType<typeof english>

/**
 * Takes the framework because a text can depend on its version: `invalidOnSaveErrorMessage` has
 * the placeholder `{0}` from 2.2 on, and none before. The version is compared while the object is
 * built, so a table keeps the wording that was chosen at that moment. Each call returns a new
 * object, and changing one table doesn't affect another. A new text that depends on the version
 * needs a value in both branches, because this table is what other languages fall back on.
 */
export function english(framework: Framework) {
  // Each date format is written twice, because the `moment` keys use another notation:
  // `dd-MM-yyyy` and `DD-MM-YYYY` both turn 5 March 2024 into 05-03-2024, so change them as a
  // pair. In both notations `MM` is the month and `mm` the minutes. Numbers in braces are
  // positions of values, which a translation may move but not renumber: `Table row {0}
  // information` becomes `Information om tabellrad {0}` in Swedish. The two separators must differ
  // from each other, or a number such as 1,234 could be read in two ways.
  return {
    groupingSeparator: ',',
    decimalSeparator: '.',
    dateFormat: 'dd-MM-yyyy',
    monthFormat: 'MM-yyyy',
    dateTimeFormat: 'dd-MM-yyyy HH:mm',
    timeFormat: 'HH:mm',
    momentDateFormat: 'DD-MM-YYYY',
    momentDateTimeFormat: 'DD-MM-YYYY HH:mm',
    momentTimeFormat: 'HH:mm',
    floorplanLoadingText: 'Loading...',
    grossareaShort: 'Gross area',
    netareaShort: 'Net area',
    /** The names of a window's buttons, for screen readers. */
    windows: {
      close: 'Close',
      maximize: 'Maximize',
    },
    /** What has no text on the screen. */
    screenReader: {
      back: 'Back',
      home: 'Home',
      picture: 'Picture {0}',
      duration: 'Duration',
      open: 'Open',
      more: 'More',
      tryAgain: 'Try again',
    },
    networkStatusHeader: {
      inactiveTitleMessage: 'No new changes',
      inactiveValueMessage: 'All changes are in sync or a work shift has not been started.',
      offlineTitleMessage: 'No internet connection',
      offlineValueMessage: 'You do not have internet access. Connect to a network to update and recieve changes.',
      activeTitleMessage: 'Syncing in progress',
      activeValueMessage: 'At the moment, new changes are being processed.',
    },
    errand: {
      deleteOperationConfirmText: 'Are you sure you want to delete this errand?',
      requiredTextShort: '{0}{1} *{2}',
      requiredTextLong: '{0}{1} (* Required){2}',
      onSaveErrorHeader: 'An error occured',
      invalidOnSaveErrorMessage: framework.atLeast('2.2')
        ? 'The value you have submitted is not allowed: {0}'
        : 'The value you have submitted is not allowed!',
      onSaveGeneralMessage: 'Error occurred while saving: {0}',
      executeFlowActionErrorHeader: 'An error occured',
      missingRequiredVariableErrorMessage: 'It is mandatory to fill in the field marked in red.',
      illegalVariableValueErrorMessage: 'The value in the field marked in red is illegal.',
      takePhotoButtonLabel: 'Take photo',
      chooseImageButtonLabel: 'Choose image',
      deleteImageButtonLabel: 'Delete image',
      makeUnreadOperationButtonLabel: 'Mark unread',
      commentButtonLabel: 'Comments',
      standardCodeSubLabel: 'Action code: {0}',
      name2SubLabel: 'Action text: {0}',
      popupDeleteButtonLabel: 'Delete',
      popupOkButtonLabel: 'Ok',
      popupHeader: 'Table row {0} information',
      articleTableDescription: 'Click on a row to show more information.',
      popupCancelButtonLabel: 'Cancel',
      createErrandBtn: 'Create {0}',
    },
    galleryImageViewer: {
      pageHeaderLabel: '{0}',
      deleteGalleryImageButtonLabel: 'Delete',
      downloadGalleryImageButtonLabel: 'Download',
      descriptionLabel: 'Image description:',
      tagLabel: 'Image tag:',
    },
    comments: {
      headerLabel: 'Comments',
      noCommentsMessage: 'No comments found. Add a new comment',
      cancelLabel: 'Cancel',
      updateLabel: 'Update',
      deleteLabel: 'Delete',
      confirmDeleteCommentText: 'Are you sure you want to delete the comment?',
      emptyCommentWarningHeader: 'Empty comment',
      emptyCommentWarningMessage: 'Empty comment cannot be submitted',
      sendCommentLabel: 'Send',
      newCommentPlaceholder: 'New comment',
    },
    /** In calendar order, which the active table's `monthsArray` keeps. */
    months: {
      january: 'January',
      february: 'February',
      march: 'March',
      april: 'April',
      may: 'May',
      june: 'June',
      july: 'July',
      august: 'August',
      september: 'September',
      october: 'October',
      november: 'November',
      december: 'December',
    },
    weekPicker: { week: 'Week' },
    input: { yes: 'Yes', no: 'No' },
    defs: {
      /** The server's tag types for gallery images, in the order in which they are offered. */
      inspectionTags: {
        INSPECTION_KITCHEN: 'Kitchen',
        INSPECTION_BATHROOM: 'Bathroom',
        INSPECTION_WC: 'WC',
        INSPECTION_HALLWAY: 'Hallway',
        INSPECTION_CLOAKROOM: 'Cloakroom',
        INSPECTION_LIVING_ROOM: 'Living room',
        INSPECTION_BEDROOM_1: 'Bedroom 1',
        INSPECTION_BEDROOM_2: 'Bedroom 2',
        INSPECTION_BEDROOM_3: 'Bedroom 3',
        INSPECTION_BEDROOM_4: 'Bedroom 4',
        INSPECTION_UTILITY_ROOM: 'Utility room',
        INSPECTION_CLOSET: 'Closet',
        INSPECTION_BALCONY: 'Patio/Balcony',
        INSPECTION_STORAGE_UNIT: 'Storing Unit',
        INSPECTION_OTHER: 'Other',
        INSPECTION_NONE: 'Image is not for protocol',
      },
    },
  }
}
