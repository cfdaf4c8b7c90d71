/** Measures the frames of a page. The pages of the benchmarks import this file. */

export const nextFrame = () => new Promise<number>(requestAnimationFrame)

/** Returns the milliseconds until the effect of `work` is on the screen. */
export async function timeToPaint(work: () => void): Promise<number> {
  await nextFrame()
  const startTime = performance.now()
  work()
  // The first frame paints the effect. When the second one begins, that has ended.
  await nextFrame()
  await nextFrame()
  return performance.now() - startTime
}

let frameTimes: number[] = []

const frameRecorder = {
  /** Forgets the recorded frames, and records new ones from now on. */
  start(): void {
    const newFrameTimes: number[] = []
    frameTimes = newFrameTimes
    let previousTime = performance.now()
    const recordFrame = (time: number) => {
      newFrameTimes.push(time - previousTime)
      previousTime = time
      const hasRestarted = newFrameTimes !== frameTimes
      if (!hasRestarted) requestAnimationFrame(recordFrame)
    }
    requestAnimationFrame(recordFrame)
  },
  /** The duration of each recorded frame in milliseconds. */
  getTimes: () => frameTimes,
}

declare global {
  interface Window {
    frameRecorder: typeof frameRecorder
  }
}

window.frameRecorder = frameRecorder
