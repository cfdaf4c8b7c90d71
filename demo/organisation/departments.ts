/** The departments of the organisation, and the tenants in its buildings. */

import type { Department } from './records.ts'

interface DepartmentTree {
  [name: string]: DepartmentTree
}

/** The municipality with its departments, and two tenants that don't belong to it. */
const departmentTree: DepartmentTree = {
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

/** Returns the whole tree as a list. A department's code begins with the code of its parent, as in "1" and "12". */
export function createDepartments(): Department[] {
  const departments: Department[] = []

  function addChildren(children: DepartmentTree, parent: Department | null) {
    Object.entries(children).forEach(([name, grandchildren], index) => {
      const code = `${parent?.code ?? ''}${index + 1}`
      const id = departments.length + 1
      const department = { id, uid: `organisation-${code}`, code, name, parentId: parent?.id ?? null }
      departments.push(department)
      addChildren(grandchildren, department)
    })
  }

  addChildren(departmentTree, null)
  return departments
}
