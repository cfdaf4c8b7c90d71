/** The types of rooms, and which of them a floor has. */

import {
  type FurnishRoom,
  furnishArchive,
  furnishBathroom,
  furnishBedroom,
  furnishClassroom,
  furnishCleaningRoom,
  furnishExaminationRoom,
  furnishKitchen,
  furnishLivingRoom,
  furnishMeetingRoom,
  furnishOffice,
  furnishOpenPlanOffice,
  furnishReadingRoom,
  furnishSittingArea,
  furnishStairs,
  furnishStorage,
  furnishTechnicalRoom,
  furnishToilets,
  furnishWardRoom,
} from './furnishRooms.ts'

export type RoomCategory =
  'Work' | 'Meeting' | 'Care' | 'Teaching' | 'Living' | 'Storage' | 'Service' | 'Sanitary' | 'Traffic'

/**
 * The floor plan generator widens a room from its minimum in steps of 0.6, and rounds the number
 * of steps that fit. [2.4, 3.6] allows up to 2 steps, but [2.4, 3.4] would also round to 2 and
 * could exceed its maximum, so keep the range a multiple of 0.6.
 */
interface RoomTypeDescription {
  category: RoomCategory
  /** The smallest and the largest width, in metres. */
  width: [min: number, max: number]
  /** The depth, if the room doesn't reach back to the outer wall. The space behind it is a shaft. */
  depth?: number
  /**
   * Gets the width of the section and the depth of the whole strip, even for a type with its own
   * `depth`. The pieces are placed with x from the section's start and y from the strip's back
   * wall, and the strip's rotation is added to theirs. The width can lie outside the range above:
   * the last room of a strip takes up a rest below 1.8, so an office of 3.6 with 5 left becomes 5
   * wide.
   */
  furnish: FurnishRoom
  /** The number of persons who work in the room. */
  workplaces: number
}

/**
 * Some keys have a meaning in the floor plan generator: 'Storage room' replaces a picked type
 * whose minimum width no longer fits, 'Shaft' fills the space behind a shallower room, and 'Lift'
 * gets a sliding door. With a strip depth of 5, a lift of depth 2.4 leaves a shaft of 2.6.
 * `satisfies` also makes each width a pair rather than a number array.
 */
const typeDescriptions = {
  Office: { category: 'Work', width: [2.4, 3.6], furnish: furnishOffice, workplaces: 1 },
  'Shared office': { category: 'Work', width: [4.8, 6], furnish: furnishOffice, workplaces: 2 },
  'Open-plan office': { category: 'Work', width: [9.6, 14.4], furnish: furnishOpenPlanOffice, workplaces: 6 },
  'Quiet room': { category: 'Work', width: [2.4, 2.4], furnish: furnishSittingArea, workplaces: 0 },
  'Meeting room': { category: 'Meeting', width: [3.6, 6], furnish: furnishMeetingRoom, workplaces: 0 },
  'Ward room': { category: 'Care', width: [3.6, 7.2], furnish: furnishWardRoom, workplaces: 0 },
  'Examination room': { category: 'Care', width: [3.6, 4.8], furnish: furnishExaminationRoom, workplaces: 1 },
  'Nurse station': { category: 'Care', width: [4.8, 6], furnish: furnishOffice, workplaces: 4 },
  Classroom: { category: 'Teaching', width: [8.4, 9.6], furnish: furnishClassroom, workplaces: 0 },
  'Group room': { category: 'Teaching', width: [3.6, 4.8], furnish: furnishMeetingRoom, workplaces: 0 },
  "Teachers' room": { category: 'Teaching', width: [6, 7.2], furnish: furnishOffice, workplaces: 5 },
  'Reading room': { category: 'Teaching', width: [4.8, 9.6], furnish: furnishReadingRoom, workplaces: 0 },
  'Living room': { category: 'Living', width: [4.8, 7.2], furnish: furnishLivingRoom, workplaces: 0 },
  Bedroom: { category: 'Living', width: [3, 4.2], furnish: furnishBedroom, workplaces: 0 },
  Terrace: { category: 'Living', width: [9.6, 14.4], furnish: furnishSittingArea, workplaces: 0 },
  'Storage room': { category: 'Storage', width: [2.4, 4.8], furnish: furnishStorage, workplaces: 0 },
  'Storage box': { category: 'Storage', width: [3, 3], furnish: furnishStorage, workplaces: 0 },
  'Archive box': { category: 'Storage', width: [3, 3], furnish: furnishArchive, workplaces: 0 },
  Garage: { category: 'Storage', width: [4.8, 7.2], furnish: furnishStorage, workplaces: 0 },
  Kitchen: { category: 'Service', width: [3.6, 4.8], furnish: furnishKitchen, workplaces: 0 },
  'Cleaning room': { category: 'Service', width: [1.8, 1.8], furnish: furnishCleaningRoom, workplaces: 0 },
  'Technical room': { category: 'Service', width: [2.4, 3.6], furnish: furnishTechnicalRoom, workplaces: 0 },
  Shaft: { category: 'Service', width: [1.8, 1.8], furnish: () => [], workplaces: 0 },
  Toilets: { category: 'Sanitary', width: [1.8, 1.8], furnish: furnishToilets, workplaces: 0 },
  Bathroom: { category: 'Sanitary', width: [1.8, 1.8], furnish: furnishBathroom, workplaces: 0 },
  Stairs: { category: 'Traffic', width: [3, 3], furnish: furnishStairs, workplaces: 0 },
  Lift: { category: 'Traffic', width: [1.8, 1.8], depth: 2.4, furnish: () => [], workplaces: 0 },
  Corridor: { category: 'Traffic', width: [2.4, 2.4], furnish: () => [], workplaces: 0 },
} satisfies Record<string, RoomTypeDescription>

/**
 * Derived from the keys above, so the room sequences below can only name types that have a
 * description.
 */
export type RoomType = keyof typeof typeDescriptions

/**
 * The wider value type makes the optional `depth` readable for every room type; where it is
 * undefined, the room takes the full depth of its strip.
 */
export const roomTypes: Record<RoomType, RoomTypeDescription> = typeDescriptions

/** The rooms of a floor, by the floor's use. The sequence is repeated until the floor is full. */
export const roomSequences = {
  office: ['Office', 'Office', 'Office', 'Shared office', 'Meeting room', 'Open-plan office', 'Quiet room'],
  /** The rooms without windows in the middle of an office floor. Nobody has a workplace there. */
  core: ['Meeting room', 'Storage room', 'Quiet room'],
  hospital: ['Ward room', 'Ward room', 'Ward room', 'Examination room', 'Nurse station', 'Storage room'],
  school: ['Classroom', 'Classroom', 'Group room', "Teachers' room", 'Storage room'],
  library: ['Reading room', 'Reading room', 'Office', 'Group room'],
  home: ['Living room', 'Kitchen', 'Bedroom', 'Bedroom', 'Storage room'],
  workshop: ['Garage', 'Storage room', 'Office', 'Kitchen', 'Technical room'],
  basement: ['Storage room', 'Storage room', 'Technical room'],
  roof: ['Terrace'],
  storage: ['Storage box', 'Archive box'],
} satisfies Record<string, RoomType[]>

/**
 * Includes 'core', although the generator also chooses that sequence itself for inner strips of an
 * office floor. One running index serves all strips and wraps by the sequence length: index 7
 * gives 'Office' in the 7 office entries and 'Storage room' in the 3 core entries. A sequence must
 * not be empty, or no type could be picked.
 */
export type FloorUse = keyof typeof roomSequences
