/** How the fields of errands look and behave in the framework version of the page. */

import { framework } from '../core/framework.ts'
import { behaviourAt } from '../core/versions.ts'

export interface ErrandsBehaviour {
  // Requests
  /** Whether an errand's records are cached on its card. */
  cachesErrandData: boolean
  /** Whether `getErrandInfo` and `getErrandErrorReportInfo` share one request if both are called at the same time. */
  sharesInfoRequests: boolean
  /** Whether the stored values of all fields are loaded with one request. */
  loadsAllValuesAtOnce: boolean
  /** Whether an error report is linked to the errand or other record from which the user has created it. */
  linksErrorReports: boolean

  // All fields
  /** Whether a field is shown if its `isValid` is missing. */
  showsFieldsUnlessInvalid: boolean
  /** Whether a label can be a JSON record with a text for each language. */
  hasTranslatedLabels: boolean
  /** Whether a loading animation blocks the page while a field is being saved. */
  coversPageDuringSave: boolean
  /** Whether a failed save opens a popup instead of an alert. */
  showsFailuresInPopups: boolean
  /** Whether editing a field removes the red mark that it got when a flow was refused. */
  editClearsErrorMark: boolean
  /** Whether the event after a save distinguishes new values from updated ones. */
  eventsDistinguishUpdates: boolean

  // Kinds of fields
  /** What a heading shows if the server sends a text for it in addition to its label: only the text, or both. */
  headerWithValue: 'value' | 'labelAndValue'
  /** Whether fields for buildings, rooms and other entities are drop-down lists. Otherwise, these fields stay empty. */
  buildsEntitiesAsChoices: boolean
  /** Whether the server can send choices as a record from values to texts. */
  hasChoiceRecords: boolean
  /** Whether the numeric keys of a record of choices are converted to numbers. */
  convertsNumericChoices: boolean
  /** Whether the server searches for the shown words "yes" and "no", or for the values "true" and "false". */
  yesNoSearchText: 'word' | 'value'
  yesNoTextsFrom: 'app' | 'framework'
  /** How many decimals are shown. */
  decimals: 'asStored' | 'two'
  longTextWidget: 'textArea' | 'editableDiv'
  hasDateTimeFields: boolean
  /** Whether a date can be deleted. */
  savesEmptyDates: boolean

  // Article tables
  /**
   * The order of the rows: sorted by their stored index, with an empty row for each gap, or as the server sends them.
   */
  articleRowOrder: 'byStoredIndex' | 'asSent'
  /**
   * The number of a row for users and scripts: the index that the server has stored, or the row's position, counted
   * from 1.
   */
  articleRowNumber: 'storedIndex' | 'position'
  /** Whether the cells of a row are saved with the Ok button of the row editor, or each one immediately. */
  rowEditorSaves: 'withOk' | 'immediately'
  /**
   * Which field of the table says whether the user can add rows: `displayAddRowButtonInMobileApplication` if this is
   * true, and `displayAddRowButton` if it is false.
   */
  hasAddFlagForApp: boolean
  /** Whether the button for adding rows is hidden, and not only disabled, if the user can't add rows. */
  hidesUnusableAddButton: boolean
  /** Whether the server can hide or disable the button that deletes a row. */
  hasDeleteFlags: boolean
  /** Whether the cells of yes-no fields show the words in the user's language. */
  translatesYesNoCells: boolean
  /**
   * Whether headings in a table show their own text (`outputValue`). Otherwise, they show the `searchableValue`, as
   * most other cells do.
   */
  showsHeadersInCells: boolean
  /** Whether dates with a time are formatted for the user. Otherwise, the stored milliseconds are shown. */
  formatsDateTimes: boolean
}

export const errandsBehaviour = () =>
  behaviourAt<ErrandsBehaviour>(
    {
      '1.35': {
        cachesErrandData: false,
        sharesInfoRequests: true,
        loadsAllValuesAtOnce: false,
        linksErrorReports: false,
        showsFieldsUnlessInvalid: true,
        hasTranslatedLabels: false,
        coversPageDuringSave: false,
        showsFailuresInPopups: false,
        editClearsErrorMark: false,
        eventsDistinguishUpdates: true,
        headerWithValue: 'value',
        buildsEntitiesAsChoices: false,
        hasChoiceRecords: false,
        convertsNumericChoices: false,
        yesNoSearchText: 'word',
        yesNoTextsFrom: 'app',
        decimals: 'asStored',
        longTextWidget: 'textArea',
        hasDateTimeFields: false,
        savesEmptyDates: false,
        articleRowOrder: 'byStoredIndex',
        articleRowNumber: 'storedIndex',
        rowEditorSaves: 'withOk',
        hasAddFlagForApp: false,
        hidesUnusableAddButton: false,
        hasDeleteFlags: false,
        translatesYesNoCells: false,
        showsHeadersInCells: false,
        formatsDateTimes: false,
      },
      '1.38': { cachesErrandData: true, sharesInfoRequests: false },
      '2.0': { buildsEntitiesAsChoices: true, hasChoiceRecords: true, linksErrorReports: true },
      '2.1': { articleRowOrder: 'asSent', articleRowNumber: 'position' },
      '2.2': {
        showsFailuresInPopups: true,
        editClearsErrorMark: true,
        eventsDistinguishUpdates: false,
        showsFieldsUnlessInvalid: false,
        yesNoTextsFrom: 'framework',
      },
      '2.3': {
        headerWithValue: 'labelAndValue',
        yesNoSearchText: 'value',
        hasAddFlagForApp: true,
        hidesUnusableAddButton: true,
        hasDeleteFlags: true,
        translatesYesNoCells: true,
        showsHeadersInCells: true,
      },
      '2.4': {
        hasTranslatedLabels: true,
        convertsNumericChoices: true,
        hasDateTimeFields: true,
        savesEmptyDates: true,
        formatsDateTimes: true,
        coversPageDuringSave: true,
      },
      '2.5': { decimals: 'two', rowEditorSaves: 'immediately' },
      '2.6': { loadsAllValuesAtOnce: true, longTextWidget: 'editableDiv' },
    },
    framework,
  )
