/**
 * The framework's Norwegian texts. Some were never translated (inspection tags, saving errors) and show in English.
 * Importing this file registers them.
 */
import { type Framework, framework } from '../framework.ts'
import { msgMobileCommonAll, type Translation } from '../locale.ts'
import type { FrameworkTexts } from './en.ts'

/**
 * The return type lets keys be absent at any depth, so the compiler doesn't report a text that is
 * missing here. `windows` and `defs` are left out as a whole, and `errand` and
 * `galleryImageViewer` in part: `commentButtonLabel` and `tagLabel`, for example, come from the
 * English table. After adding a key to `english`, check by hand whether it needs a Norwegian text.
 */
export function norwegian(framework: Framework): Translation<FrameworkTexts> {
  // Below version 1.36, `atLeast` returns false, and spreading false adds nothing to `errand`. The
  // key `createErrandBtn` is then absent instead of being false or undefined, and the English
  // `Create {0}` applies. From 1.36 on it is `Opprett {0}`. Dates start with the year in both
  // notations, so 5 March 2024 is 2024-03-05, and the separators make 1234.5 read as 1 234,5.
  return {
    groupingSeparator: ' ',
    decimalSeparator: ',',
    dateFormat: 'yyyy-MM-dd',
    monthFormat: 'yyyy-MM',
    dateTimeFormat: 'yyyy-MM-dd HH:mm',
    timeFormat: 'HH:mm',
    momentDateFormat: 'YYYY-MM-DD',
    momentDateTimeFormat: 'YYYY-MM-DD HH:mm',
    momentTimeFormat: 'HH:mm',
    floorplanLoadingText: 'Laster...',
    grossareaShort: 'Bruttoareal',
    netareaShort: 'Nettoareal',
    /** What has no text on the screen. */
    screenReader: {
      back: 'Tilbake',
      home: 'Hjem',
      picture: 'Bilde {0}',
      duration: 'Varighet',
      open: 'Åpne',
      more: 'Mer',
      tryAgain: 'Prøv igjen',
      refresh: 'Oppdater',
      close: 'Lukk',
      maximize: 'Maksimer',
      moveUp: 'Flytt opp',
      moveDown: 'Flytt ned',
      map: 'Kart',
      zoomIn: 'Zoom inn',
      zoomOut: 'Zoom ut',
      filter: 'Filtrer',
      loading: 'Laster',
    },
    networkStatusHeader: {
      inactiveTitleMessage: 'Ingen nye endringer',
      inactiveValueMessage: 'Alle endringer er synkronisert, eller så er det ikke startet noe arbeidsskift.',
      offlineTitleMessage: 'Ingen internettforbindelse',
      offlineValueMessage: 'Du er ikke tilkoblet internett. Koble til et nettverk for å oppdatere og motta endringer.',
      activeTitleMessage: 'Synkronisering pågår',
      activeValueMessage: 'Nye endringer behandles akkurat nå.',
    },
    errand: {
      deleteOperationConfirmText: 'Er du sikker på at du vil slette saken?',
      requiredTextShort: '{0}{1} *{2}',
      requiredTextLong: '{0}{1} (* Obligatorisk){2}',
      invalidOnSaveErrorMessage: 'Verdien du har angitt er ikke tillatt!',
      takePhotoButtonLabel: 'Ta bilde',
      chooseImageButtonLabel: 'Velg bilde',
      deleteImageButtonLabel: 'Slett bilde',
      makeUnreadOperationButtonLabel: 'Merk som ulest',
      standardCodeSubLabel: 'Tiltakskode: {0}',
      name2SubLabel: 'Tiltakstekst: {0}',
      popupDeleteButtonLabel: 'Slett',
      popupOkButtonLabel: 'Ok',
      popupHeader: 'Informasjon om tabellrad {0}',
      articleTableDescription: 'Klikk på en rad for å vise mer informasjon.',
      popupCancelButtonLabel: 'Avbryt',
      ...(framework.atLeast('1.36') && { createErrandBtn: 'Opprett {0}' }),
    },
    galleryImageViewer: {
      pageHeaderLabel: '{0}',
      deleteGalleryImageButtonLabel: 'Slett',
      downloadGalleryImageButtonLabel: 'Last ned',
      descriptionLabel: 'Bildebeskrivelse:',
    },
    comments: {
      headerLabel: 'Kommentarer',
      noCommentsMessage: 'Ingen kommentarer funnet. Legg til en ny kommentar',
      cancelLabel: 'Avbryt',
      updateLabel: 'Oppdater',
      deleteLabel: 'Slett',
      confirmDeleteCommentText: 'Er du sikker på at du vil slette kommentaren?',
      emptyCommentWarningHeader: 'Tom kommentar',
      emptyCommentWarningMessage: 'En tom kommentar kan ikke sendes',
      sendCommentLabel: 'Send',
      newCommentPlaceholder: 'Ny kommentar',
    },
    months: {
      january: 'Januar',
      february: 'Februar',
      march: 'Mars',
      april: 'April',
      may: 'Mai',
      june: 'Juni',
      july: 'Juli',
      august: 'August',
      september: 'September',
      october: 'Oktober',
      november: 'November',
      december: 'Desember',
    },
    weekPicker: { week: 'Uke' },
    input: { yes: 'Ja', no: 'Nei' },
  }
}

// Runs once, when the file is first imported, and puts the table under its language code. The
// argument is the imported `framework`, which the function's parameter of the same name hides
// inside it. The version is therefore compared at import and must be known by then; a later change
// doesn't alter the registered texts.
msgMobileCommonAll['no'] = norwegian(framework)
