/** The search text and the sort order that every request for a list can contain. */

type Item = Record<string, unknown>

const searchableFields = [
  'name',
  'popularName',
  'code',
  'firstname',
  'middlename',
  'lastname',
  'typeName',
  'typeGroupName',
]
const collator = new Intl.Collator('nb', { numeric: true })

/** Filters the list by the parameter `generalSearch`, and sorts it by the fields that `orderBy` contains. */
export function applyListQuery(list: Item[], query: URLSearchParams): Item[] {
  const searchText = query.get('generalSearch')
  const sortFields = query.get('orderBy')
  const matchingItems = searchText ? search(list, searchText) : list
  return sortFields ? sortBy(matchingItems, sortFields.split(',')) : matchingItems
}

/** In the search text, "%" stands for any text, as in "Sol%". A text without "%" can be anywhere in a name. */
function search(list: Item[], searchText: string): Item[] {
  const pattern = searchText.includes('%') ? searchText : `%${searchText}%`
  const escapedParts = pattern.split('%').map(part => part.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'))
  const expression = new RegExp(`^${escapedParts.join('.*')}$`, 'is')
  return list.filter(item => searchableTexts(item).some(text => expression.test(text)))
}

/** Returns each name of the item, all names together, and a person's name without the middle name. */
function searchableTexts(item: Item): string[] {
  const names = searchableFields.map(field => item[field]).filter(Boolean)
  const { firstname, lastname } = item
  const shortName = firstname && lastname ? `${firstname} ${lastname}` : ''
  return [...names.map(String), names.join(' '), shortName]
}

/** Items with the same value in the first field are sorted by the second field, and so on. */
function sortBy(list: Item[], fields: string[]): Item[] {
  return [...list].sort((a, b) => {
    for (const field of fields) {
      const difference = compareValues(a[field], b[field])
      if (difference !== 0) return difference
    }
    return 0
  })
}

/** Compares two values of the same field. Missing values are sorted last. */
function compareValues(a: unknown, b: unknown): number {
  const isMissing = (value: unknown) => value === null || value === undefined
  if (isMissing(a) || isMissing(b)) return Number(isMissing(a)) - Number(isMissing(b))
  return typeof a === 'number' && typeof b === 'number' ? a - b : collator.compare(String(a), String(b))
}
