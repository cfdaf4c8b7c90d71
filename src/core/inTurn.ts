/** How long one request holds the next one up, in milliseconds. */
const patience = 3000

/**
 * Makes requests one after another; each calls back at its end. Behind one that takes long the next doesn't wait: people
 * would bear a server's silence once for each.
 */
export function inTurn(requests: readonly ((onEnd: () => void) => void)[], onEnd: () => void): void {
  let begun = 0
  let ended = 0
  const goOn = () => {
    const request = requests[begun++]
    if (!request) return
    const next = begun
    // Unless the next one has begun already.
    const follow = () => {
      if (begun === next) goOn()
    }
    const timer = setTimeout(follow, patience)
    request(() => {
      clearTimeout(timer)
      ended++
      if (ended === requests.length) onEnd()
      else follow()
    })
  }
  if (requests.length === 0) onEnd()
  else goOn()
}
