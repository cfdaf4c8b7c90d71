/** Chooses the values of a room's classifications: its status, its charge code, how it is cleaned, and so on. */

import { type RoomCategory, type RoomType, roomTypes } from './plan/roomTypes.ts'
import type { Random } from './random.ts'
import type { Classification } from './records.ts'

const coreArea = 'Core area'

interface CategoryValues {
  chargeCode: string
  usageLevel: string
  cleaningType: string
  cleaningFrequency: string
  cleaningQuality: string
}

/** The values that all rooms of a category have. */
const categoryValues: Record<RoomCategory, CategoryValues> = {
  Work: createValues(coreArea, 'Daily', 'Office cleaning', 'Twice a week', 'Level 4'),
  Meeting: createValues(coreArea, 'Weekly', 'Office cleaning', 'Twice a week', 'Level 4'),
  Care: createValues(coreArea, 'Daily', 'Hygienic cleaning', 'Every day', 'Level 5'),
  Teaching: createValues(coreArea, 'Daily', 'Office cleaning', 'Every day', 'Level 4'),
  Living: createValues(coreArea, 'Daily', 'Basic cleaning', 'Once a week', 'Level 3'),
  Storage: createValues(coreArea, 'Seldom', 'Basic cleaning', 'Once a week', 'Level 3'),
  Service: createValues('Not charged', 'Weekly', 'Basic cleaning', 'Once a week', 'Level 3'),
  Sanitary: createValues('Shared area', 'Daily', 'Hygienic cleaning', 'Every day', 'Level 5'),
  Traffic: createValues('Shared area', 'Daily', 'Basic cleaning', 'Twice a week', 'Level 3'),
}

function createValues(
  chargeCode: string,
  usageLevel: string,
  cleaningType: string,
  cleaningFrequency: string,
  cleaningQuality: string,
): CategoryValues {
  return { chargeCode, usageLevel, cleaningType, cleaningFrequency, cleaningQuality }
}

/** Whether everybody in the building uses rooms of this type, such as corridors and toilets. */
export function isSharedRoom(type: RoomType) {
  return categoryValues[roomTypes[type].category].chargeCode !== coreArea
}

/** Returns the names of the room's values. `isLet` says whether a tenant uses the room. */
export function classifyRoom(type: RoomType, isLet: boolean, random: Random): Record<Classification, string> {
  const values = categoryValues[roomTypes[type].category]
  const isInUse = isSharedRoom(type) || isLet || random.boolean(0.9)
  const status = isInUse ? 'In use' : random.pick(['Vacant', 'Being renovated'])
  return {
    workspacetype: type,
    workspacestatus: status,
    workspacerentalstatus: rentalStatusOf(status, isLet),
    workspacechargecode: values.chargeCode,
    workspacequalitycode: random.pick(['Good', 'Good', 'Good', 'Fair', 'Fair', 'Worn']),
    workspaceusagelevel: values.usageLevel,
    workspacecleaningtype: values.cleaningType,
    workspacecleaningfrequency: values.cleaningFrequency,
    workspacecleaningqualitytype: values.cleaningQuality,
  }
}

function rentalStatusOf(status: string, isLet: boolean) {
  if (isLet) return 'Let'
  return status === 'Vacant' ? 'For rent' : 'Owned'
}
