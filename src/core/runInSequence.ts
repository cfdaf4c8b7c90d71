/** Calls back at its end. */
type Request = (onEnd: () => void) => void

/** How long one request holds the next one up, in milliseconds. */
const patience = 3000

/**
 * Makes requests one after another. Behind one that takes long the next doesn't wait: people would bear a server's silence
 * once for each.
 */
export function runInSequence([request, ...others]: readonly Request[], onEnd: () => void): void {
  if (!request) {
    onEnd()
    return
  }
  let isFollowed = false
  const follow = () => {
    if (isFollowed) return
    isFollowed = true
    runInSequence(others, end)
  }
  /** This request, and the others together. */
  let missing = 2
  const end = () => {
    missing--
    if (missing === 0) onEnd()
  }
  const timer = setTimeout(follow, patience)
  request(() => {
    clearTimeout(timer)
    follow()
    end()
  })
}
