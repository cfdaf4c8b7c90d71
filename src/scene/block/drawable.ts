import { validRecords } from '../../catalogue/responseContent.ts'

/** Those that have all that they can't be drawn without. One of the others would take the whole floor out of sight. */
export function drawable<Thing extends object>(
  things: readonly Thing[] | null | undefined,
  ...needed: (keyof Thing & string)[]
): Thing[] {
  const given = validRecords(things)
  const isWhole = (thing: Thing) => needed.every(name => thing[name] != null)
  const broken = given.filter(thing => !isWhole(thing))
  if (broken.length > 0) console.warn(`Left out for want of ${needed.join(' or ')}:`, broken)
  return given.filter(isWhole)
}
