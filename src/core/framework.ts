/**
 * The framework's version, one for each page. What behaves differently between versions asks for the version from
 * which something holds: `framework.atLeast('1.36')`.
 */
export interface Framework {
  readonly version: string
  /** Versions are compared by their parts: 1.7 is older than 1.16. */
  atLeast(version: string): boolean
}

export function frameworkOf(version: string): Framework {
  const reached = new Map<string, boolean>()
  return {
    version,
    /** Asked thousands of times while a long list is built. */
    atLeast(other) {
      const known = reached.get(other)
      if (known !== undefined) return known
      const isReached = compareVersions(version, other) >= 0
      reached.set(other, isReached)
      return isReached
    },
  }
}

export function compareVersions(a: string, b: string): number {
  const [majorA = 0, minorA = 0] = a.split('.').map(Number)
  const [majorB = 0, minorB = 0] = b.split('.').map(Number)
  return majorA - majorB || minorA - minorB
}

const newest = '2.6'

/** The page's own framework: the version that its root element names, the newest elsewhere. */
export const framework: Framework = frameworkOf(
  (typeof document !== 'undefined' && document.documentElement.dataset['framework']) || newest,
)
