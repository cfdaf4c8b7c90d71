/**
 * The profiles of the app's nine generations. All of them are built from the same source, and a profile says how one
 * differs from the others. Code reads the field for a difference, such as `profile.hasKpis`, and never the generation's
 * name. The HTML templates read some of the fields, too.
 */
export interface GenerationProfile {
  /** The framework version that the generation runs on. */
  framework: string
  /** Whether the navigation bar has a button that scans barcodes. */
  hasScanItem: boolean
  /**
   * The page that shows floors: "floor" has a list and a picture, "floorplan" has the drawing that the server makes.
   */
  floorPage: 'floor' | 'floorplan'
  /** The picture on the page "floor": simple blocks, or a 3D scene of the building. */
  floorView?: 'blocks' | 'scene'
  /** Whether workspaces have cleaning attributes, by which a floor can be coloured. */
  hasCleaningAttributes: boolean
  /** Whether nodes contain the id of the navigation through which the user reached them. */
  nodesHaveNavigationId: boolean
  /** Whether the information page shows key figures. */
  hasKpis: boolean
  /** Whether users with the necessary rights can change attributes of workspaces on the information page. */
  canEditWorkspaces: boolean
  /** Where the number of persons in a place comes from: a field of the place's record, or the length of their list. */
  personCountSource: 'info' | 'list'
  /** Whether the component page sends one request for each block, or a single one for all of them. */
  componentPageRequests: 'onePerBlock' | 'single'
  /** The table of English texts, in generations without translations. */
  englishTexts: 'en' | 'enEarly' | 'enMaps'
  /** Whether components (furniture and equipment) have a page and can be selected on a floor. */
  hasComponents: boolean
  /** Which texts are in the user's language: none, the app's, or the framework's as well. */
  translatedTexts: 'none' | 'app' | 'all'
  /** The label of the log-out button, or a reference to it in the table of texts. */
  logOutLabel: string
  /** Whether an empty text, 0 and false are shown as "(unset)", or only null. */
  showsEmptyAsUnset: boolean
  /** The searches in which the wildcard "%" is added before and after the user's text. */
  searchWildcards: 'nowhere' | 'exceptInFolders' | 'everywhere'
  /** The element ids of blocks that the generation doesn't show, although its framework could fill them. */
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
  logOutLabel: 'Log out',
  showsEmptyAsUnset: false,
  searchWildcards: 'exceptInFolders',
} as const

/** Overrides the common profile since generation 1_30. */
const recentFields = {
  floorPage: 'floor',
  englishTexts: 'en',
  logOutLabel: '{{$.messages.roomvio.pages.user.logoutButtonLabel}}',
} as const

/** The profile of the generations up to 1_7. All of them run on framework 1.7, the oldest one that is supported. */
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

// The build imports this file as well, without a document.
const pageGeneration = typeof document === 'undefined' ? undefined : document.documentElement.dataset['generation']

/** The profile of the page's generation. Pages that don't name one, such as those of tests, get the newest. */
export const profile = profileOf((pageGeneration as Generation) ?? '2_6')
