/**
 * The app's generations: one source serves them all, and what differs between them is told here, by name. Elsewhere
 * code asks for the difference (`profile.floorPage`), never for the generation.
 */
export interface GenerationProfile {
  /** The framework that the generation runs on. */
  framework: string
  /** The page that shows a floor. */
  floorPage: 'floor' | 'floorplan'
  /** Whether the navigation bar offers the barcode scan. */
  scanItem: boolean
  /** `markup`: the page exists and is never set up. */
  componentPage: 'none' | 'markup' | 'full'
}

// The frameworks of 1_5 and 1_6 are not carried: both run on the oldest one that is.
const profiles = {
  '1_5': { framework: '1.7', floorPage: 'floorplan', scanItem: false, componentPage: 'none' },
  '1_6': { framework: '1.7', floorPage: 'floorplan', scanItem: false, componentPage: 'none' },
  '1_7': { framework: '1.7', floorPage: 'floorplan', scanItem: true, componentPage: 'markup' },
  '1_17': { framework: '1.17', floorPage: 'floorplan', scanItem: true, componentPage: 'full' },
  '1_18': { framework: '1.18', floorPage: 'floorplan', scanItem: true, componentPage: 'full' },
  '1_23': { framework: '1.23', floorPage: 'floorplan', scanItem: true, componentPage: 'full' },
  '1_26': { framework: '1.26', floorPage: 'floorplan', scanItem: true, componentPage: 'full' },
  '1_30': { framework: '1.30', floorPage: 'floor', scanItem: true, componentPage: 'full' },
  '2_6': { framework: '2.6', floorPage: 'floor', scanItem: false, componentPage: 'full' },
} satisfies Record<string, GenerationProfile>

export type Generation = keyof typeof profiles

export const generations = Object.keys(profiles) as Generation[]

export function profileOf(generation: Generation): GenerationProfile {
  return profiles[generation]
}
