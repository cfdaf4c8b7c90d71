/** Measures the duration of frames. The pages of the benchmarks import this file. */

export const nextFrame = () => new Promise<number>(requestAnimationFrame)

/** Changes the page, and returns the milliseconds until the change is on the screen. */
export async function timeToPaint(changePage: () => void): Promise<number> {
  await nextFrame()
  const startTime = performance.now()
  changePage()
  // The browser paints the change in the first frame, and has finished when the second frame begins.
  await nextFrame()
  await nextFrame()
  return performance.now() - startTime
}

let frameTimes: number[] = []

const frameRecorder = {
  /** Deletes the recorded frames, and starts to record new ones. */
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
