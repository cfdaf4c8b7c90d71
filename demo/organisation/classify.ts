/** How rooms are classified: as is usual for their category, and by chance in what differs from room to room. */
import type { Chance } from './chance.ts'
import { type RoomCategory, type RoomType, roomTypes } from './plan/roomTypes.ts'
import type { Classification } from './records.ts'

const coreArea = 'Core area'

/** The charge code, the usage level, and how a room is cleaned: the type, the frequency and the quality. */
const customs: Record<RoomCategory, [string, string, string, string, string]> = {
  Work: [coreArea, 'Daily', 'Office cleaning', 'Twice a week', 'Level 4'],
  Meeting: [coreArea, 'Weekly', 'Office cleaning', 'Twice a week', 'Level 4'],
  Care: [coreArea, 'Daily', 'Hygienic cleaning', 'Every day', 'Level 5'],
  Teaching: [coreArea, 'Daily', 'Office cleaning', 'Every day', 'Level 4'],
  Living: [coreArea, 'Daily', 'Basic cleaning', 'Once a week', 'Level 3'],
  Storage: [coreArea, 'Seldom', 'Basic cleaning', 'Once a week', 'Level 3'],
  Service: ['Not charged', 'Weekly', 'Basic cleaning', 'Once a week', 'Level 3'],
  Sanitary: ['Shared area', 'Daily', 'Hygienic cleaning', 'Every day', 'Level 5'],
  Traffic: ['Shared area', 'Daily', 'Basic cleaning', 'Twice a week', 'Level 3'],
}

/** Whether nobody has the room for themselves, as with corridors and toilets. */
export function isShared(type: RoomType) {
  return customs[roomTypes[type].category][0] !== coreArea
}

/** The names of the values that a room has; `isLet` tells a tenant's room from the organisation's own. */
export function classify(type: RoomType, isLet: boolean, luck: Chance): Record<Classification, string> {
  const [chargeCode, usageLevel, cleaningType, frequency, quality] = customs[roomTypes[type].category]
  const isInUse = isShared(type) || isLet || luck.happens(0.9)
  const status = isInUse ? 'In use' : luck.pick(['Vacant', 'Being renovated'])
  return {
    workspacetype: type,
    workspacestatus: status,
    workspacerentalstatus: isLet ? 'Let' : status === 'Vacant' ? 'For rent' : 'Owned',
    workspacechargecode: chargeCode,
    workspacequalitycode: luck.pick(['Good', 'Good', 'Good', 'Fair', 'Fair', 'Worn']),
    workspaceusagelevel: usageLevel,
    workspacecleaningtype: cleaningType,
    workspacecleaningfrequency: frequency,
    workspacecleaningqualitytype: quality,
  }
}
