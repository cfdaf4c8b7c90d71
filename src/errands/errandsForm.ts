/** How errands differ between the framework's versions: the form of 1.35, and what each later version laid over it. */
import { framework } from '../core/framework.ts'
import { formAt } from '../core/versions.ts'

export interface ErrandsForm {
  /** Lookups keep their answers on the card. */
  remembersLookups: boolean
  /** Kinds such as a building are choices, and choices may come as a record. */
  entityChoices: boolean
  /** An error report is made as an errand of the errand. */
  linksErrorReports: boolean
  /** A failed save opens a popup in place of an alert, and an edit takes the mark of an error off. */
  tellsInPopups: boolean
  /** The event of a save tells an update from a first value. */
  tellsUpdates: boolean
  /** A field is shown unless the server says no; later only when it says yes. */
  showsUnlessInvalid: boolean
  /** What a header shows when it has an output value: that value, or its label and the value below. */
  headerWithValue: 'value' | 'both'
  /** What yes and no are searched by. */
  yesNoSearchedBy: 'word' | 'value'
  /** Whose words yes and no are. */
  yesNoWordsOf: 'app' | 'framework'
  /** The server's labels may hold a text for each language. */
  labelsByLanguage: boolean
  /** The keys of choices that come as a record. */
  choiceKeys: 'texts' | 'numbers'
  /** Days with their time; and an emptied date is saved as such. */
  fullDates: boolean
  /** A save covers the page until it has ended. */
  coversPage: boolean
  decimals: 'asStored' | 'two'
  /** The stored values of all fields come with one request. */
  valuesAtOnce: boolean
  longText: 'area' | 'block'
  /** When the row editor of an article table saves. */
  rowEditorSaves: 'onOk' | 'atOnce'
  /** Article rows go by the index that the server stores, with an empty one for each gap, or are counted from 1. */
  articleRows: 'byIndex' | 'counted'
  /** The app has flags of its own for the buttons of article tables. */
  articleButtonsByApp: boolean
  /** Article tables show yes, no and headers as the fields do. */
  articleWords: boolean
}

export const errandsForm = () =>
  formAt<ErrandsForm>(
    {
      '1.35': {
        remembersLookups: false,
        entityChoices: false,
        linksErrorReports: false,
        tellsInPopups: false,
        tellsUpdates: true,
        showsUnlessInvalid: true,
        headerWithValue: 'value',
        yesNoSearchedBy: 'word',
        yesNoWordsOf: 'app',
        labelsByLanguage: false,
        choiceKeys: 'texts',
        fullDates: false,
        coversPage: false,
        decimals: 'asStored',
        valuesAtOnce: false,
        longText: 'area',
        rowEditorSaves: 'onOk',
        articleRows: 'byIndex',
        articleButtonsByApp: false,
        articleWords: false,
      },
      '1.38': { remembersLookups: true },
      '2.0': { entityChoices: true, linksErrorReports: true },
      '2.1': { articleRows: 'counted' },
      '2.2': { tellsInPopups: true, tellsUpdates: false, showsUnlessInvalid: false, yesNoWordsOf: 'framework' },
      '2.3': { headerWithValue: 'both', yesNoSearchedBy: 'value', articleButtonsByApp: true, articleWords: true },
      '2.4': { labelsByLanguage: true, choiceKeys: 'numbers', fullDates: true, coversPage: true },
      '2.5': { decimals: 'two', rowEditorSaves: 'atOnce' },
      '2.6': { valuesAtOnce: true, longText: 'block' },
    },
    framework,
  )
