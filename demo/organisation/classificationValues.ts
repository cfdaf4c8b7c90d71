/** The values of the workspaces' classifications, each with the colour that floor plans use for it. */

import { roomTypes } from './plan/roomTypes.ts'
import type { Classification, ClassificationValue } from './records.ts'

/** Returns a soft colour. The golden angle between the hues keeps the colours distinct, however many are needed. */
function colorAt(index: number) {
  // Multiples of 137.5 degrees never place two nearby indexes at similar hues: 0, 137.5, 275, then
  // 412.5, which is 52.5 after a full turn.
  const goldenAngle = 137.5
  const hue = index * goldenAngle
  const contrast = index % 2 === 0 ? 80 : 50
  const formatChannel = (channelAngle: number) => {
    // The cosine lies between -1 and 1, so a channel stays within 80 to 240 and fits in two
    // hexadecimal digits. Index 0 has contrast 80: red is 160 + 80 = 240, green and blue are 160 -
    // 40 = 120, which gives "#f07878".
    const brightness = 160 + contrast * Math.cos(((hue + channelAngle) * Math.PI) / 180)
    return Math.round(brightness).toString(16).padStart(2, '0')
  }
  const [red, green, blue] = [formatChannel(0), formatChannel(240), formatChannel(120)]
  return `#${red}${green}${blue}`
}

/**
 * Ids follow the order of the names and begin at 1, so inserting a name in the middle changes the
 * id, uid and colour of all later ones.
 */
function createValues(resource: string, names: readonly string[]): ClassificationValue[] {
  return names.map((name, index) => ({
    id: index + 1,
    uid: `${resource}-${index + 1}`,
    name,
    color: colorAt(index),
  }))
}

/**
 * The set drops repeated categories and keeps the order in which the room types first mention
 * them, which decides the category ids.
 */
const categoryNames = new Set(Object.values(roomTypes).map(({ category }) => category))
export const workspaceCategories = createValues('workspacecategory', [...categoryNames])

/**
 * `pickExtraCleaningServices` in `floors.ts` draws ids with the fixed bounds 1 and 3, so a change
 * in the length of this list must be made there too.
 */
export const extraCleaningServiceTypes = createValues('extracleaningservicetype', [
  'Window cleaning',
  'Carpet cleaning',
  'Floor polishing',
])

function createWorkspaceTypes(): ClassificationValue[] {
  const categories = Object.values(roomTypes).map(({ category }) => category)
  return createValues('workspacetype', Object.keys(roomTypes)).map((workspaceType, index) => {
    // Both lists come from `roomTypes` in the same order, so the index pairs a type with its
    // category. The search always succeeds because `workspaceCategories` is built from the same
    // categories.
    const category = workspaceCategories.find(({ name }) => name === categories[index])!
    return { ...workspaceType, categoryId: category.id }
  })
}

/**
 * `classificationIdsOf` in `floors.ts` finds these values by their exact names, so a name that
 * differs from the one `classifyRoom` returns makes it throw.
 */
export const classificationValues: Record<Classification, ClassificationValue[]> = {
  workspacetype: createWorkspaceTypes(),
  workspacestatus: createValues('workspacestatus', ['In use', 'Vacant', 'Being renovated']),
  workspacerentalstatus: createValues('workspacerentalstatus', ['Owned', 'Let', 'For rent']),
  workspacechargecode: createValues('workspacechargecode', ['Core area', 'Shared area', 'Not charged']),
  workspacequalitycode: createValues('workspacequalitycode', ['Good', 'Fair', 'Worn']),
  workspaceusagelevel: createValues('workspaceusagelevel', ['Daily', 'Weekly', 'Seldom']),
  workspacecleaningtype: createValues('workspacecleaningtype', [
    'Office cleaning',
    'Hygienic cleaning',
    'Basic cleaning',
  ]),
  workspacecleaningfrequency: createValues('workspacecleaningfrequency', ['Every day', 'Twice a week', 'Once a week']),
  workspacecleaningqualitytype: createValues('workspacecleaningqualitytype', ['Level 5', 'Level 4', 'Level 3']),
}
