/** What every list honours: the search text and the order that the query asks for. */

type Item = Record<string, unknown>

const searchedFields = [
  'name',
  'popularName',
  'code',
  'firstname',
  'middlename',
  'lastname',
  'typeName',
  'typeGroupName',
]
const alphabet = new Intl.Collator('nb', { numeric: true })

export function arrange(list: Item[], query: URLSearchParams): Item[] {
  const search = query.get('generalSearch')
  const order = query.get('orderBy')
  const found = search ? list.filter(matcher(search)) : list
  return order ? sorted(found, order.split(',')) : found
}

/** A plain text may stand anywhere in a record's names; "%" stands for any text, as in "Sol%". */
function matcher(search: string) {
  const pattern = search.includes('%') ? search : `%${search}%`
  const parts = pattern.split('%').map(part => part.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'))
  const expression = new RegExp(`^${parts.join('.*')}$`, 'is')
  return (item: Item) => searchableTexts(item).some(text => expression.test(text))
}

/** Each name by itself, all of them together, and a person's name as people say it, without the middle name. */
function searchableTexts(item: Item): string[] {
  const texts = searchedFields.map(field => item[field]).filter(Boolean)
  const { firstname, lastname } = item
  return [...texts.map(String), texts.join(' '), firstname && lastname ? `${firstname} ${lastname}` : '']
}

/** Records without a value come last. */
function sorted(list: Item[], fields: string[]) {
  return [...list].sort((a, b) => {
    for (const field of fields) {
      const difference = compare(a[field], b[field])
      if (difference !== 0) return difference
    }
    return 0
  })
}

function compare(a: unknown, b: unknown) {
  const missing = Number(a === null || a === undefined) - Number(b === null || b === undefined)
  if (missing !== 0 || a === null || a === undefined) return missing
  return typeof a === 'number' && typeof b === 'number' ? a - b : alphabet.compare(String(a), String(b))
}
