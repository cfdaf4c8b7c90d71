/** Long work bit by bit, so that the page answers a tap at any moment. The first bit is done when the call returns. */
interface Portions {
  /** Ends the work when it answers no. */
  isWanted?(): boolean
  /** After each portion, the last one included. */
  onPortion?(): void
  onEnd?(): void
}

/** How long a portion may take, in milliseconds. Drawing what it has made takes as long again. */
const patience = 20

export function inPortions<Piece>(
  pieces: readonly Piece[],
  act: (piece: Piece, index: number) => void,
  { isWanted = () => true, onPortion, onEnd }: Portions = {},
): void {
  let done = 0
  const goOn = () => {
    const end = performance.now() + patience
    while (done < pieces.length) {
      act(pieces[done]!, done)
      done++
      if (performance.now() >= end) break
    }
    onPortion?.()
    if (done >= pieces.length) onEnd?.()
    else {
      setTimeout(() => {
        if (isWanted()) goOn()
      })
    }
  }
  goOn()
}
