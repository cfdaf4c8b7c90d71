/** The types of furniture and equipment, with their sizes in metres. */

interface FurnitureTypeDescription {
  /**
   * Any text is accepted here, so a misspelled group compiles and simply becomes another group.
   */
  group: string
  width: number
  depth: number
  /**
   * Measured from the piece's own lower edge, not from the floor. A screen with elevation 1 and
   * height 0.8 therefore reaches up to 1.8.
   */
  height: number
  /** The height of the lower edge above the floor, for furniture on a wall. */
  elevation?: number
}

/**
 * `satisfies` checks each entry but keeps the exact keys, from which `FurnitureType` is derived.
 * Annotating the constant as a `Record<string, ...>` instead would widen that type to plain
 * strings.
 */
const typeDescriptions = {
  Desk: { group: 'Office furniture', width: 1.6, depth: 0.8, height: 0.73 },
  'Office chair': { group: 'Office furniture', width: 0.6, depth: 0.6, height: 1.1 },
  Bookcase: { group: 'Office furniture', width: 0.8, depth: 0.35, height: 1.9 },
  'Meeting table': { group: 'Meeting furniture', width: 2.4, depth: 1.2, height: 0.73 },
  Chair: { group: 'Meeting furniture', width: 0.5, depth: 0.5, height: 0.85 },
  Screen: { group: 'Meeting furniture', width: 1.4, depth: 0.1, height: 0.8, elevation: 1 },
  'Pupil desk': { group: 'School furniture', width: 1.2, depth: 0.6, height: 0.7 },
  Bed: { group: 'Beds and couches', width: 1, depth: 2.1, height: 0.6 },
  'Examination couch': { group: 'Beds and couches', width: 0.7, depth: 1.9, height: 0.75 },
  Sofa: { group: 'Beds and couches', width: 2, depth: 0.9, height: 0.8 },
  Toilet: { group: 'Sanitary equipment', width: 0.4, depth: 0.6, height: 0.4 },
  Washbasin: { group: 'Sanitary equipment', width: 0.5, depth: 0.4, height: 0.2, elevation: 0.65 },
  Mirror: { group: 'Sanitary equipment', width: 0.5, depth: 0.02, height: 0.8, elevation: 1.1 },
  'Hand dryer': { group: 'Sanitary equipment', width: 0.3, depth: 0.2, height: 0.3, elevation: 1.1 },
  Shower: { group: 'Sanitary equipment', width: 0.9, depth: 0.9, height: 2 },
  Shelving: { group: 'Storage', width: 1, depth: 0.4, height: 2.1 },
  'Kitchen unit': { group: 'Kitchen equipment', width: 1.8, depth: 0.6, height: 0.9 },
  Refrigerator: { group: 'Kitchen equipment', width: 0.6, depth: 0.6, height: 1.85 },
  Table: { group: 'Kitchen equipment', width: 1.4, depth: 0.8, height: 0.73 },
  Switchboard: { group: 'Technical equipment', width: 0.8, depth: 0.3, height: 1.2, elevation: 0.6 },
  'Fire extinguisher': { group: 'Safety equipment', width: 0.2, depth: 0.2, height: 0.6, elevation: 0.5 },
} satisfies Record<string, FurnitureTypeDescription>

/**
 * Follows the table: a new entry extends the union, and renaming a key makes uses of the old name
 * fail to compile.
 */
export type FurnitureType = keyof typeof typeDescriptions

/**
 * The same object under a wider type. It lets `elevation` be read for every furniture type, giving
 * undefined for pieces without one, whereas the inferred type has that property only on some
 * entries.
 */
export const furnitureTypes: Record<FurnitureType, FurnitureTypeDescription> = typeDescriptions
