/** What the journey needs from every browser. */
export interface Driver {
  open(url: string): Promise<unknown>
  /** Evaluates an expression in the page, and returns its value. */
  evaluate(expression: string): Promise<unknown>
  tap(x: number, y: number): Promise<unknown>
  press(...keys: string[]): Promise<unknown>
  /** Enters a time such as "2024-03-06T13:30" into the field that has the focus. */
  enterTime(time: string): Promise<unknown>
  /** Returns a picture of the page as a PNG in base64. */
  takeScreenshot(): Promise<string>
}

export const windowSize = { width: 450, height: 850 }
