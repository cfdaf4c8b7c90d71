/** The organisation's departments, a tree, and the tenants beside it. */
import type { Department } from './records.ts'

interface Branch {
  [name: string]: Branch
}

const tree: Branch = {
  'Fjordvik Municipality': {
    Administration: { 'City Planning': {}, 'Building Services': { Cleaning: {}, Caretakers: {} }, Finance: {} },
    'Health and Care': {
      'Fjordvik Hospital': { 'Emergency Ward': {}, 'Maternity Ward': {}, Surgery: {} },
      'Home Care': {},
    },
    Education: { Schools: { 'Solberg School': {}, 'Granli School': {} }, Kindergartens: {} },
    'Culture and Safety': { Culture: {}, 'Fire and Rescue': {}, Housing: {} },
  },
  'Kafé Blåbær': {},
  "<b>Søn & Far's</b> 100% Bakery": {},
}

export function describeDepartments(): Department[] {
  const list: Department[] = []
  function add(branch: Branch, parent: Department | null) {
    Object.entries(branch).forEach(([name, children], index) => {
      const code = parent ? `${parent.code}${index + 1}` : `${index + 1}`
      const id = list.length + 1
      const department = { id, uid: `organisation-${code}`, code, name, parentId: parent?.id ?? null }
      list.push(department)
      add(children, department)
    })
  }
  add(tree, null)
  return list
}
