/*
 * Checks the name builders against the English patterns, then with changed patterns and an older
 * framework version. Patterns and version are shared state, so each test relies on the cleanup
 * after the one before.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { setFrameworkVersion } from '../../test/frameworkVersion.ts'
import { loadLocale, locale } from './locale.ts'
import {
  buildComponentName,
  buildingOutput,
  buildNavigationNodeAscendantsPath,
  buildNavigationNodeName,
  buildOrganisationName,
  buildPersonName,
  buildWorkspaceTypeName,
  navigationFolderOutput,
} from './names.ts'

afterEach(() => {
  vi.restoreAllMocks()
  // The second test overwrites `personPresentation` in the active table, so the locale is loaded
  // again.
  loadLocale('en')
})

test('the popular name comes first in navigation names, and last in outputs', () => {
  const node = { name: 'B12', popularName: 'Main house' }
  expect([buildNavigationNodeName(node), buildingOutput('B12', 'Main house')]).toEqual([
    'Main house (B12)',
    'B12 (Main house)',
  ])
  // An empty popular name counts as missing, so no empty parentheses appear.
  expect([
    buildNavigationNodeName({ name: 'B12', popularName: '' }),
    buildingOutput('B12', ''),
    buildingOutput(),
  ]).toEqual(['B12', 'B12', ''])
})

test("names of organisations, persons and types follow the language's pattern and can contain any characters", () => {
  // `$&` would insert the match if it were in a replacement string, but a callback's result is
  // taken literally. The `{1}` inside the name isn't filled either, because inserted text isn't
  // scanned again.
  expect(buildOrganisationName({ name: 'R&D {1} $&', code: 'F10' })).toBe('R&D {1} $& (F10)')
  expect(buildWorkspaceTypeName({ name: 'Office' }, { name: 'Open' })).toBe('Office / Open')
  const anna = { firstname: 'Anna', middlename: 'Maria', lastname: 'Berg' }
  expect(buildPersonName(anna)).toBe('Anna Berg')
  locale.msgMobileCommon.personPresentation = '{0} {2} {1}'
  expect(buildPersonName(anna)).toBe('Anna Maria Berg')
  locale.msgMobileCommon.personPresentation = '{1}, {0} {1}'
  // Only the first `{1}` is filled.
  expect(buildPersonName(anna)).toBe('Berg, Anna {1}')
})

test('a path starts with the farthest ascendant', () => {
  expect(buildNavigationNodeAscendantsPath([{ name: 'A' }, { name: 'B' }, { name: 'C' }])).toBe('C / B / A')
  expect(buildNavigationNodeAscendantsPath(null)).toBe('')
})

test('names of components and folders depend on the framework version', () => {
  const chair = { name: '', typeName: 'Chair', typeGroupName: 'Furniture' }
  expect([buildComponentName(chair), navigationFolderOutput('F1', 'Finance')]).toEqual(['- (Chair)', 'F1 (Finance)'])
  // 2.0 is below both limits, 2.1 for components and 2.5 for folders.
  setFrameworkVersion('2.0')
  expect([buildComponentName(chair), navigationFolderOutput('F1', 'Finance')]).toEqual(['Furniture / Chair', 'Finance'])
})
