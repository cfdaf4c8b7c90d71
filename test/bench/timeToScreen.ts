/** Inside the measured page. */
export const nextFrame = () => new Promise<number>(requestAnimationFrame)

/** The time until what was done stands on the screen. */
export async function timeToScreen(work: () => void): Promise<number> {
  await nextFrame()
  const start = performance.now()
  work()
  await nextFrame()
  // The first frame after the one that painted it.
  await nextFrame()
  return performance.now() - start
}
