/** The values by which workspaces are classified, each with the colour that a floor plan shows it in. */
import { roomTypes } from './plan/roomTypes.ts'
import type { Classification, ClassificationValue } from './records.ts'

/** Soft colours as far apart as their number allows, however many follow. */
function colorOf(index: number) {
  const part = (shift: number) => {
    const wave = Math.cos(((index * 137.5 + shift) * Math.PI) / 180)
    return Math.round(160 + (index % 2 ? 50 : 80) * wave)
      .toString(16)
      .padStart(2, '0')
  }
  return `#${part(0)}${part(240)}${part(120)}`
}

function values(resource: string, names: readonly string[]): ClassificationValue[] {
  return names.map((name, index) => ({
    id: index + 1,
    uid: `${resource}-${index + 1}`,
    name,
    color: colorOf(index),
  }))
}

export const categories = values('workspacecategory', [...new Set(Object.values(roomTypes).map(type => type.category))])

export const extraCleaningServiceTypes = values('extracleaningservicetype', [
  'Window cleaning',
  'Carpet cleaning',
  'Floor polishing',
])

function types(): ClassificationValue[] {
  return values('workspacetype', Object.keys(roomTypes)).map((type, index) => {
    const category = Object.values(roomTypes)[index]!.category
    return { ...type, categoryId: categories.find(({ name }) => name === category)!.id }
  })
}

export const classificationValues: Record<Classification, ClassificationValue[]> = {
  workspacetype: types(),
  workspacestatus: values('workspacestatus', ['In use', 'Vacant', 'Being renovated']),
  workspacerentalstatus: values('workspacerentalstatus', ['Owned', 'Let', 'For rent']),
  workspacechargecode: values('workspacechargecode', ['Core area', 'Shared area', 'Not charged']),
  workspacequalitycode: values('workspacequalitycode', ['Good', 'Fair', 'Worn']),
  workspaceusagelevel: values('workspaceusagelevel', ['Daily', 'Weekly', 'Seldom']),
  workspacecleaningtype: values('workspacecleaningtype', ['Office cleaning', 'Hygienic cleaning', 'Basic cleaning']),
  workspacecleaningfrequency: values('workspacecleaningfrequency', ['Every day', 'Twice a week', 'Once a week']),
  workspacecleaningqualitytype: values('workspacecleaningqualitytype', ['Level 5', 'Level 4', 'Level 3']),
}
