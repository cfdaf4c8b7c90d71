/** The framework's Swedish texts. Importing this file registers them. */
import { type Framework, framework } from '../framework.ts'
import { msgMobileCommonAll } from '../locale.ts'
import type { FrameworkTexts } from './en.ts'

/**
 * The return type is the full `FrameworkTexts`, not a `Translation` of it, so a missing or
 * misspelt key is a compile error and no Swedish text has to come from the English table. A key
 * that is added to `english` must get its Swedish text in the same change.
 */
export function swedish(framework: Framework): FrameworkTexts {
  // Kept in a constant because `dateFormat` and `dateTimeFormat` must agree. From version 1.19 on,
  // 5 March 2024 at 14:30 becomes 2024-03-05 14:30, and before that 05-03-2024 14:30.
  // `monthFormat` and the formats for moment don't use the constant and start with the year in
  // every version.
  const date = framework.atLeast('1.19') ? 'yyyy-MM-dd' : 'dd-MM-yyyy'
  // `invalidOnSaveErrorMessage` changes at 2.2, the same version as in `english`, so that both
  // languages have the placeholder `{0}` in the same versions. If only one of them were changed,
  // the message would show its detail in one language and not in the other. The other placeholders
  // match the English ones as well, such as the three in `requiredTextShort`. The compiler can't
  // check this, since it sees only strings. It doesn't check the order of keys either: months and
  // inspection tags are listed in the same order as in the English table.
  return {
    groupingSeparator: ' ',
    decimalSeparator: ',',
    dateFormat: date,
    monthFormat: 'yyyy-MM',
    dateTimeFormat: `${date} HH:mm`,
    timeFormat: 'HH:mm',
    momentDateFormat: 'YYYY-MM-DD',
    momentDateTimeFormat: 'YYYY-MM-DD HH:mm',
    momentTimeFormat: 'HH:mm',
    floorplanLoadingText: 'Laddar...',
    grossareaShort: 'Bruttoarea',
    netareaShort: 'Nettoarea',
    /** The names of a window's buttons, for screen readers. */
    windows: {
      close: 'Stäng',
      maximize: 'Maximera',
    },
    /** What has no text on the screen. */
    screenReader: {
      back: 'Tillbaka',
      home: 'Hem',
      picture: 'Bild {0}',
      duration: 'Varaktighet',
      open: 'Öppna',
      more: 'Mer',
      tryAgain: 'Försök igen',
    },
    networkStatusHeader: {
      inactiveTitleMessage: 'Inga nya ändringar',
      inactiveValueMessage: 'Alla ändringar är synkroniserade eller så har inget arbetspass påbörjats.',
      offlineTitleMessage: 'Ingen internetanslutning',
      offlineValueMessage:
        'Du är inte ansluten till internet. Anslut till ett nätverk för att uppdatera och ta emot ändringar.',
      activeTitleMessage: 'Synkronisering pågår',
      activeValueMessage: 'Just nu behandlas nya ändringar.',
    },
    errand: {
      deleteOperationConfirmText: 'Är du säker på att du vill ta bort ärendet?',
      requiredTextShort: '{0}{1} *{2}',
      requiredTextLong: '{0}{1} (* Obligatorisk){2}',
      onSaveErrorHeader: 'Ett fel uppstod',
      invalidOnSaveErrorMessage: framework.atLeast('2.2')
        ? 'Värdet som du har angett är inte tillåtet: {0}'
        : 'Värdet som du har angett är inte tillåtet!',
      onSaveGeneralMessage: 'Ett fel uppstod när värdet skulle sparas: {0}',
      executeFlowActionErrorHeader: 'Ett fel uppstod',
      missingRequiredVariableErrorMessage: 'Fältet som är markerat i rött måste fyllas i.',
      illegalVariableValueErrorMessage: 'Värdet i fältet som är markerat i rött är ogiltigt.',
      takePhotoButtonLabel: 'Ta foto',
      chooseImageButtonLabel: 'Välj bild',
      deleteImageButtonLabel: 'Ta bort bild',
      makeUnreadOperationButtonLabel: 'Markera som oläst',
      commentButtonLabel: 'Kommentarer',
      standardCodeSubLabel: 'Åtgärdskod: {0}',
      name2SubLabel: 'Åtgärdstext: {0}',
      popupDeleteButtonLabel: 'Ta bort',
      popupOkButtonLabel: 'Ok',
      popupHeader: 'Information om tabellrad {0}',
      articleTableDescription: 'Klicka på en rad för att visa mer information.',
      popupCancelButtonLabel: 'Avbryt',
      createErrandBtn: 'Skapa {0}',
    },
    galleryImageViewer: {
      pageHeaderLabel: '{0}',
      deleteGalleryImageButtonLabel: 'Ta bort',
      downloadGalleryImageButtonLabel: 'Ladda ner',
      descriptionLabel: 'Bildbeskrivning:',
      tagLabel: 'Bildetikett:',
    },
    comments: {
      headerLabel: 'Kommentarer',
      noCommentsMessage: 'Inga kommentarer hittades. Lägg till en ny kommentar',
      cancelLabel: 'Avbryt',
      updateLabel: 'Uppdatera',
      deleteLabel: 'Ta bort',
      confirmDeleteCommentText: 'Är du säker på att du vill ta bort kommentaren?',
      emptyCommentWarningHeader: 'Tom kommentar',
      emptyCommentWarningMessage: 'En tom kommentar kan inte skickas',
      sendCommentLabel: 'Skicka',
      newCommentPlaceholder: 'Ny kommentar',
    },
    months: {
      january: 'Januari',
      february: 'Februari',
      march: 'Mars',
      april: 'April',
      may: 'Maj',
      june: 'Juni',
      july: 'Juli',
      august: 'Augusti',
      september: 'September',
      october: 'Oktober',
      november: 'November',
      december: 'December',
    },
    weekPicker: { week: 'Vecka' },
    input: { yes: 'Ja', no: 'Nej' },
    defs: {
      inspectionTags: {
        INSPECTION_KITCHEN: 'Kök',
        INSPECTION_BATHROOM: 'Badrum',
        INSPECTION_WC: 'WC',
        INSPECTION_HALLWAY: 'Hall',
        INSPECTION_CLOAKROOM: 'Kapprum',
        INSPECTION_LIVING_ROOM: 'Vardagsrum',
        INSPECTION_BEDROOM_1: 'Sovrum 1',
        INSPECTION_BEDROOM_2: 'Sovrum 2',
        INSPECTION_BEDROOM_3: 'Sovrum 3',
        INSPECTION_BEDROOM_4: 'Sovrum 4',
        INSPECTION_UTILITY_ROOM: 'Tvättstuga',
        INSPECTION_CLOSET: 'Klädkammare',
        INSPECTION_BALCONY: 'Uteplats/Balkong',
        INSPECTION_STORAGE_UNIT: 'Förråd',
        INSPECTION_OTHER: 'Övrigt',
        INSPECTION_NONE: 'Bilden ska inte med i protokollet',
      },
    },
  }
}

// Importing the file is enough to make the language available, because this line runs as a side
// effect of the import. An import for types only would be erased and register nothing. The table
// is built here with the version that `framework` has at this moment, which settles both the date
// format and the saving message.
msgMobileCommonAll['sv'] = swedish(framework)
