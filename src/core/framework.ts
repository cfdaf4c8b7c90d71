/**
 * The page's framework version. Code that behaves differently since a certain version checks for that version:
 * `framework.atLeast('1.36')`.
 */

export interface Framework {
  readonly version: string
  /** Whether the framework has this version or a later one. 1.16 is later than 1.7. */
  atLeast(version: string): boolean
}

export function frameworkOf(version: string): Framework {
  // The results are cached, because long lists check the same versions thousands of times.
  const cachedResults = new Map<string, boolean>()
  return {
    version,
    atLeast(minimum) {
      const cachedResult = cachedResults.get(minimum)
      if (cachedResult !== undefined) return cachedResult
      const isReached = compareVersions(version, minimum) >= 0
      cachedResults.set(minimum, isReached)
      return isReached
    },
  }
}

export function compareVersions(a: string, b: string): number {
  const [majorA = 0, minorA = 0] = a.split('.').map(Number)
  const [majorB = 0, minorB = 0] = b.split('.').map(Number)
  return majorA - majorB || minorA - minorB
}

const latestVersion = '2.6'

/** The page's framework: the version in `data-framework` on the root element, or else the latest one. */
export const framework: Framework = frameworkOf(
  (typeof document !== 'undefined' && document.documentElement.dataset['framework']) || latestVersion,
)
