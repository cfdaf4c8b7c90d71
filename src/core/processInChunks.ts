/** Long work bit by bit, so that the page answers a tap at any moment. The first bit is done when the call returns. */
interface Portions {
  /** Ends the work when it answers no. */
  isWanted?(): boolean
  /** Lets the work rest for as long as it answers yes. */
  isPaused?(): boolean
  /** After each portion, the last one included. */
  onChunkEnd?(): void
  onEnd?(): void
}

/** How long a portion may take, in milliseconds. Drawing what it has made takes as long again. */
const patience = 20
/** So many pieces are done in one go, however slow the device is: a short list comes whole. */
const fewest = 10
/** How soon a paused work looks whether it may go on, in milliseconds. */
const restTime = 300

export function processInChunks<Piece>(
  pieces: readonly Piece[],
  act: (piece: Piece, index: number) => void,
  { isWanted = () => true, isPaused = () => false, onChunkEnd, onEnd }: Portions = {},
): void {
  let done = 0
  const goOn = () => {
    const end = performance.now() + patience
    while (done < pieces.length) {
      act(pieces[done]!, done)
      done++
      if (done % fewest === 0 && performance.now() >= end) break
    }
    onChunkEnd?.()
    if (done >= pieces.length) onEnd?.()
    else setTimeout(goOnLater)
  }
  const goOnLater = () => {
    if (!isWanted()) return
    if (isPaused()) setTimeout(goOnLater, restTime)
    else goOn()
  }
  goOn()
}
