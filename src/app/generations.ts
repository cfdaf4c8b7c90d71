/**
 * The app's generations: one source serves them all, and what differs between them is told here, by name. Elsewhere
 * code asks for the difference (`profile.scanItem`), never for the generation.
 */
export interface GenerationProfile {
  /** The framework that the generation runs on. */
  framework: string
  /** Whether the navigation bar offers the barcode scan. */
  scanItem: boolean
  /** Where a floor is shown: as a list and a picture, or as the drawing that the server makes. */
  floorPage: 'floor' | 'floorplan'
  /** The picture of a floor on the page "floor", where the generation has it. */
  floorView?: 'blocks' | 'scene'
  /** Whether a floor can be coloured by how its workspaces are cleaned. */
  knowsCleaning: boolean
  /** Whether the current node tells the navigation through which it was reached. */
  knowsNavigation: boolean
  /** Whether the information page shows key figures. */
  hasKpis: boolean
  /** Whether users with the right to it change the attributes of workspaces on the information page. */
  editsWorkspaces: boolean
  /** Where the number of persons in a place comes from: its own record, or the list of them. */
  personCountFrom: 'info' | 'list'
  /** How the component page is filled: each block by itself, or all of them by one request. */
  componentPage: 'blocks' | 'atOnce'
  /** The table of the generation's own words, for one that always speaks English. */
  words: 'en' | 'enEarly' | 'enMaps'
  /** Whether components count: they have a page, and those selected on a floor are the current node. */
  hasComponents: boolean
  /** What follows the user's language: nothing, the app's own texts, or the framework's texts and patterns too. */
  translates: 'nothing' | 'appTexts' | 'everything'
  /** The log-out button's label, or the reference to it. */
  logOutLabel: string
  /** Whether an empty text, 0 and false count as missing, not only null. */
  emptyIsUnset: boolean
  /** Where the search puts "%" around the user's text. */
  searchWildcards: 'nowhere' | 'exceptInFolders' | 'everywhere'
  /** The blocks that the generation lacks although its framework could fill them, by the ids of their elements. */
  missingBlocks?: readonly string[]
}

// What most generations have in common.
const usual = {
  scanItem: true,
  floorPage: 'floorplan',
  knowsCleaning: true,
  knowsNavigation: true,
  hasKpis: false,
  editsWorkspaces: false,
  personCountFrom: 'list',
  componentPage: 'blocks',
  words: 'enEarly',
  hasComponents: true,
  translates: 'nothing',
  logOutLabel: 'Log out',
  emptyIsUnset: false,
  searchWildcards: 'exceptInFolders',
} as const

// What 1_30 and all after it have in common.
const recent = {
  floorPage: 'floor',
  words: 'en',
  logOutLabel: '{{$.messages.roomvio.pages.user.logoutButtonLabel}}',
} as const

const withoutComponents = {
  hasComponents: false,
  missingBlocks: ['infoComponentBlock', 'searchResultComponentBlock'],
}

// The frameworks of 1_5 and 1_6 are not carried: both run on the oldest one that is.
const earliest = {
  ...usual,
  framework: '1.7',
  personCountFrom: 'info',
  emptyIsUnset: true,
  searchWildcards: 'everywhere',
} as const

const profiles = {
  '1_5': {
    ...earliest,
    ...withoutComponents,
    scanItem: false,
    knowsCleaning: false,
    knowsNavigation: false,
    hasKpis: true,
    editsWorkspaces: true,
    words: 'enMaps',
    missingBlocks: [...withoutComponents.missingBlocks, 'infoExtraCleaningServiceTypeBlock'],
  },
  '1_6': { ...earliest, ...withoutComponents, scanItem: false },
  '1_7': { ...earliest, componentPage: 'atOnce' },
  '1_17': { ...usual, framework: '1.17' },
  '1_18': { ...usual, framework: '1.18' },
  '1_23': { ...usual, framework: '1.23' },
  '1_26': { ...usual, framework: '1.26' },
  '1_30': { ...usual, ...recent, framework: '1.30', floorView: 'blocks', translates: 'appTexts' },
  '2_6': {
    ...usual,
    ...recent,
    framework: '2.6',
    floorView: 'scene',
    scanItem: false,
    translates: 'everything',
    searchWildcards: 'nowhere',
  },
} satisfies Record<string, GenerationProfile>

export type Generation = keyof typeof profiles

export const generations = Object.keys(profiles) as Generation[]

export function profileOf(generation: Generation): GenerationProfile {
  return profiles[generation]
}

const ownGeneration = typeof document === 'undefined' ? undefined : document.documentElement.dataset['generation']

/** The profile of the page's own generation; the newest one's in a page that names none. */
export const profile = profileOf((ownGeneration as Generation) ?? '2_6')
