/**
 * Controls Firefox and WebKit with the commands of the WebDriver standard. How the commands are sent depends on the
 * browser.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { onTestFinished } from 'vitest'
import type { Driver } from './driver.ts'

/** Sends a command of the WebDriver standard, such as `TakeScreenshot`, and returns its result. */
export type SendCommand = (name: string, parameters?: object) => Promise<unknown>

/** The characters that stand for special keys in the WebDriver standard. */
const keyCodes: Record<string, string> = {
  Backspace: '\ue003',
  Enter: '\ue007',
  Shift: '\ue008',
  ArrowRight: '\ue014',
}

interface WebDriverOptions {
  /** The key that moves from one part of a time field to the next, in browsers that don't move on by themselves. */
  keyToNextTimePart?: string
}

export function createWebDriver(sendCommand: SendCommand, { keyToNextTimePart }: WebDriverOptions = {}): Driver {
  const performActions = (id: string, type: string, actions: object[]) =>
    sendCommand('PerformActions', { actions: [{ id, type, actions }] })

  function press(...keys: string[]) {
    const actions = keys.flatMap(key => {
      const value = keyCodes[key] ?? key
      return [
        { type: 'keyDown', value },
        { type: 'keyUp', value },
      ]
    })
    return performActions('keys', 'key', actions)
  }

  return {
    open: url => sendCommand('Navigate', { url }),
    evaluate: expression => sendCommand('ExecuteScript', { script: `return ${expression}`, args: [] }),
    tap: (x, y) =>
      performActions('mouse', 'pointer', [
        { type: 'pointerMove', x: Math.round(x), y: Math.round(y) },
        { type: 'pointerDown', button: 0 },
        { type: 'pointerUp', button: 0 },
      ]),
    press,
    enterTime(time) {
      const keys = splitAmericanTime(time).flatMap(part => [...part, ...(keyToNextTimePart ? [keyToNextTimePart] : [])])
      return press(...keys)
    },
    takeScreenshot: () => sendCommand('TakeScreenshot') as Promise<string>,
  }
}

/** Returns the parts of a time in the order of American fields: "03", "06", "2024", "01", "30", "PM". */
function splitAmericanTime(time: string): string[] {
  const [year, month, day, hour, minute] = time.split(/\D/) as [string, string, string, string, string]
  const hourOfHalfDay = `${Number(hour) % 12 || 12}`.padStart(2, '0')
  return [month, day, year, hourOfHalfDay, minute, Number(hour) < 12 ? 'AM' : 'PM']
}

/** Starts a program, and ends it when the test has finished. */
export function startProgram(name: string, args: string[], env = {}): void {
  const program = spawn(name, args, { stdio: 'ignore', env: { ...process.env, ...env } })
  onTestFinished(async () => {
    program.kill()
    await once(program, 'exit')
  })
}
