/** The kinds of rooms: their category, how they are built, and how they are furnished. */
import type { furnishings } from './furniture.ts'

export type RoomCategory =
  'Work' | 'Meeting' | 'Care' | 'Teaching' | 'Living' | 'Storage' | 'Service' | 'Sanitary' | 'Traffic'

interface RoomTypeDescription {
  category: RoomCategory
  width: [number, number]
  /** How far the room reaches back from its door, with a shaft behind it; without it, up to the wall. */
  depth?: number
  furnishing: keyof typeof furnishings
  /** How many people have their place there. */
  places: number
}

const types = {
  Office: { category: 'Work', width: [2.4, 3.6], furnishing: 'office', places: 1 },
  'Shared office': { category: 'Work', width: [4.8, 6], furnishing: 'office', places: 2 },
  'Open-plan office': { category: 'Work', width: [9.6, 14.4], furnishing: 'desks', places: 6 },
  'Quiet room': { category: 'Work', width: [2.4, 2.4], furnishing: 'sitting', places: 0 },
  'Meeting room': { category: 'Meeting', width: [3.6, 6], furnishing: 'meeting', places: 0 },
  'Ward room': { category: 'Care', width: [3.6, 7.2], furnishing: 'ward', places: 0 },
  'Examination room': { category: 'Care', width: [3.6, 4.8], furnishing: 'examination', places: 1 },
  'Nurse station': { category: 'Care', width: [4.8, 6], furnishing: 'office', places: 4 },
  Classroom: { category: 'Teaching', width: [8.4, 9.6], furnishing: 'classroom', places: 0 },
  'Group room': { category: 'Teaching', width: [3.6, 4.8], furnishing: 'meeting', places: 0 },
  "Teachers' room": { category: 'Teaching', width: [6, 7.2], furnishing: 'office', places: 5 },
  'Reading room': { category: 'Teaching', width: [4.8, 9.6], furnishing: 'reading', places: 0 },
  'Living room': { category: 'Living', width: [4.8, 7.2], furnishing: 'living', places: 0 },
  Bedroom: { category: 'Living', width: [3, 4.2], furnishing: 'bedroom', places: 0 },
  Terrace: { category: 'Living', width: [9.6, 14.4], furnishing: 'sitting', places: 0 },
  'Storage room': { category: 'Storage', width: [2.4, 4.8], furnishing: 'shelves', places: 0 },
  'Storage box': { category: 'Storage', width: [3, 3], furnishing: 'shelves', places: 0 },
  'Archive box': { category: 'Storage', width: [3, 3], furnishing: 'archive', places: 0 },
  Garage: { category: 'Storage', width: [4.8, 7.2], furnishing: 'shelves', places: 0 },
  Kitchen: { category: 'Service', width: [3.6, 4.8], furnishing: 'kitchen', places: 0 },
  'Cleaning room': { category: 'Service', width: [1.8, 1.8], furnishing: 'cleaning', places: 0 },
  'Technical room': { category: 'Service', width: [2.4, 3.6], furnishing: 'technical', places: 0 },
  Shaft: { category: 'Service', width: [1.8, 1.8], furnishing: 'empty', places: 0 },
  Toilets: { category: 'Sanitary', width: [1.8, 1.8], furnishing: 'toilets', places: 0 },
  Bathroom: { category: 'Sanitary', width: [1.8, 1.8], furnishing: 'bathroom', places: 0 },
  Stairs: { category: 'Traffic', width: [3, 3], furnishing: 'stairs', places: 0 },
  Lift: { category: 'Traffic', width: [1.8, 1.8], depth: 2.4, furnishing: 'empty', places: 0 },
  Corridor: { category: 'Traffic', width: [2.4, 2.4], furnishing: 'empty', places: 0 },
} satisfies Record<string, RoomTypeDescription>

export type RoomType = keyof typeof types

export const roomTypes: Record<RoomType, RoomTypeDescription> = types

/** What a kind of building is full of. The rooms are built in this order, over and over. */
export const programmes = {
  office: ['Office', 'Office', 'Office', 'Shared office', 'Meeting room', 'Open-plan office', 'Quiet room'],
  /** The inner rooms of an office floor: nobody works without daylight. */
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

export type Programme = keyof typeof programmes
