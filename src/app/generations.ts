/**
 * The app's generations: one source serves them all, and what differs between them is told here, by name. Elsewhere
 * code asks for the difference (`profile.scanItem`), never for the generation.
 */
export interface GenerationProfile {
  /** The framework that the generation runs on. */
  framework: string
  /** Whether the navigation bar offers the barcode scan. */
  scanItem: boolean
  /** Whether there is a page for a component, with a breadcrumb of its own. */
  hasComponentPage: boolean
  /** What follows the user's language: nothing, the app's own texts, or the framework's texts and patterns too. */
  translates: 'nothing' | 'appTexts' | 'everything'
  /** The log-out button's label, or the reference to it. */
  logOutLabel: string
  /** Where the search puts "%" around the user's text. */
  searchWildcards: 'nowhere' | 'exceptInFolders' | 'everywhere'
  /** The blocks of the information, search and detail pages that the generation lacks, by the ids of their elements. */
  missingBlocks?: readonly string[]
}

const early = { translates: 'nothing', logOutLabel: 'Log out', searchWildcards: 'exceptInFolders' } as const
const first = { ...early, searchWildcards: 'everywhere' } as const
const withoutComponents = ['infoComponentBlock', 'searchResultComponentBlock', 'personComponentsBlock']
const translated = { logOutLabel: '{{$.messages.roomvio.pages.user.logoutButtonLabel}}' }

// The frameworks of 1_5 and 1_6 are not carried: both run on the oldest one that is.
const profiles = {
  '1_5': {
    ...first,
    framework: '1.7',
    scanItem: false,
    hasComponentPage: false,
    missingBlocks: [...withoutComponents, 'infoExtraCleaningServiceTypeBlock'],
  },
  '1_6': {
    ...first,
    framework: '1.7',
    scanItem: false,
    hasComponentPage: false,
    missingBlocks: withoutComponents,
  },
  '1_7': {
    ...first,
    framework: '1.7',
    scanItem: true,
    hasComponentPage: true,
    missingBlocks: ['personComponentsBlock', 'componentOrganisationsPlaced', 'componentPersonsPlaced'],
  },
  '1_17': { ...early, framework: '1.17', scanItem: true, hasComponentPage: true },
  '1_18': { ...early, framework: '1.18', scanItem: true, hasComponentPage: true },
  '1_23': { ...early, framework: '1.23', scanItem: true, hasComponentPage: true },
  '1_26': { ...early, framework: '1.26', scanItem: true, hasComponentPage: true },
  '1_30': {
    ...translated,
    framework: '1.30',
    scanItem: true,
    hasComponentPage: true,
    translates: 'appTexts',
    searchWildcards: 'exceptInFolders',
  },
  '2_6': {
    ...translated,
    framework: '2.6',
    scanItem: false,
    hasComponentPage: true,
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
