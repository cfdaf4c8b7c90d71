/**
 * The profiles of the app's nine generations. All generations are built from the same source, and their profiles
 * contain the differences. Code reads the field for a difference, such as `profile.hasKpis`, and never the generation's
 * name. The HTML templates also read some of the fields.
 */

export interface GenerationProfile {
  /** The framework version on which this version of the app runs. */
  framework: string
  /** Whether the navigation bar has a button that scans barcodes. */
  hasScanItem: boolean
  /**
   * The page that shows floors: "floor" has a list and a picture of the floor, and "floorplan" has a drawing that the
   * server creates.
   */
  floorPage: 'floor' | 'floorplan'
  /** What the picture on the page "floor" shows: a simple block for each room, or a 3D scene of the building. */
  floorView?: 'blocks' | 'scene'
  /** Whether workspaces have attributes for their cleaning, such as its frequency, by which a floor can be coloured. */
  hasCleaningAttributes: boolean
  /** Whether nodes have a field `navigationId` with the navigation in which the user found them. */
  nodesHaveNavigationId: boolean
  /** Whether the information page shows key figures. */
  hasKpis: boolean
  /** Whether users with the necessary permissions can change attributes of workspaces on the information page. */
  canEditWorkspaces: boolean
  /**
   * Where the information page finds the number of persons in a place: in a field of the place's record, or by loading
   * the list of these persons.
   */
  personCountSource: 'info' | 'list'
  /** Whether the page of a component sends one request for each of its blocks, or a single request for all blocks. */
  componentPageRequests: 'onePerBlock' | 'single'
  /** The table of English texts that the app uses if `translatedTexts` is "none". */
  englishTexts: 'en' | 'enEarly' | 'enMaps'
  /** Whether components (furniture and equipment) have a page and can be selected on a floor. */
  hasComponents: boolean
  /** Which texts are in the user's language: none, only the app's own texts, or also those of the framework. */
  translatedTexts: 'none' | 'app' | 'all'
  /** Whether the navigation bar shows the user's name. */
  showsUserName: boolean
  /** The label of the log-out button, or a template expression that inserts the label in the user's language. */
  logOutLabel: string
  /** Whether "(unset)" is shown not only for missing values, but also for an empty text, 0 and false. */
  showsEmptyAsUnset: boolean
  /** In which searches the app adds the wildcard "%" before and after the user's text. */
  searchWildcards: 'nowhere' | 'exceptInFolders' | 'everywhere'
  /** The element ids of the blocks that this version of the app lacks on the information page and the search page. */
  missingBlocks?: readonly string[]
}

const commonProfile = {
  hasScanItem: true,
  floorPage: 'floorplan',
  hasCleaningAttributes: true,
  nodesHaveNavigationId: true,
  hasKpis: false,
  canEditWorkspaces: false,
  personCountSource: 'list',
  componentPageRequests: 'onePerBlock',
  englishTexts: 'enEarly',
  hasComponents: true,
  translatedTexts: 'none',
  showsUserName: false,
  logOutLabel: 'Log out',
  showsEmptyAsUnset: false,
  searchWildcards: 'exceptInFolders',
} as const

/** The fields in which version 1_30 of the app and all later versions differ from `commonProfile`. */
const recentFields = {
  floorPage: 'floor',
  englishTexts: 'en',
  showsUserName: true,
  logOutLabel: '{{$.messages.roomvio.pages.user.logoutButtonLabel}}',
} as const

/** The fields that the versions 1_5, 1_6 and 1_7 of the app have in common. All three run on framework 1.7. */
const earlyProfile = {
  ...commonProfile,
  framework: '1.7',
  personCountSource: 'info',
  showsEmptyAsUnset: true,
  searchWildcards: 'everywhere',
} as const

const withoutComponents = {
  hasComponents: false,
  missingBlocks: ['infoComponentBlock', 'searchResultComponentBlock'],
}

const profiles = {
  '1_5': {
    ...earlyProfile,
    ...withoutComponents,
    hasScanItem: false,
    hasCleaningAttributes: false,
    nodesHaveNavigationId: false,
    hasKpis: true,
    canEditWorkspaces: true,
    englishTexts: 'enMaps',
    missingBlocks: [...withoutComponents.missingBlocks, 'infoExtraCleaningServiceTypeBlock'],
  },
  '1_6': { ...earlyProfile, ...withoutComponents, hasScanItem: false },
  '1_7': { ...earlyProfile, componentPageRequests: 'single' },
  '1_17': { ...commonProfile, framework: '1.17' },
  '1_18': { ...commonProfile, framework: '1.18' },
  '1_23': { ...commonProfile, framework: '1.23' },
  '1_26': { ...commonProfile, framework: '1.26' },
  '1_30': { ...commonProfile, ...recentFields, framework: '1.30', floorView: 'blocks', translatedTexts: 'app' },
  '2_6': {
    ...commonProfile,
    ...recentFields,
    framework: '2.6',
    floorView: 'scene',
    hasScanItem: false,
    translatedTexts: 'all',
    searchWildcards: 'nowhere',
  },
} satisfies Record<string, GenerationProfile>

export type Generation = keyof typeof profiles

export const generations = Object.keys(profiles) as Generation[]

export function profileOf(generation: Generation): GenerationProfile {
  return profiles[generation]
}

// There is no document when the build imports this file.
const pageGeneration = typeof document === 'undefined' ? undefined : document.documentElement.dataset['generation']

/**
 * Describes the version of the app to which this page belongs. The page names the version in `data-generation`. Pages
 * without this attribute, such as tests, use version 2_6.
 */
export const profile = profileOf((pageGeneration as Generation) ?? '2_6')
