/** Chromium, Firefox and WebKit, each behind the few things that a person does with a browser. */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { type AddressInfo, createConnection, createServer, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright'
import { expect, onTestFinished } from 'vitest'
import { chromiumOptions } from '../chromium.ts'

export interface Driver {
  open(address: string): Promise<unknown>
  /** Runs an expression in the page. */
  evaluate(expression: string): Promise<unknown>
  tap(x: number, y: number): Promise<unknown>
  press(...keys: string[]): Promise<unknown>
  /** Into the field that has the focus, as "2024-03-06T13:30". */
  enterTime(time: string): Promise<unknown>
  /** What the window shows, as a PNG in base 64. */
  picture(): Promise<string>
}

const window = { width: 450, height: 850 }

export async function startChromium(): Promise<Driver> {
  const browser = await chromium.launch(chromiumOptions())
  onTestFinished(() => browser.close())
  const page = await browser.newPage({ viewport: window })
  return {
    open: address => page.goto(address),
    evaluate: expression => page.evaluate(expression),
    tap: (x, y) => page.mouse.click(x, y),
    async press(...keys) {
      for (const key of keys) await page.keyboard.press(key)
    },
    // People choose it in the picker, which nobody reaches from outside.
    enterTime: time => page.locator(':focus').fill(time),
    picture: async () => (await page.screenshot()).toString('base64'),
  }
}

/** Sends a command of the WebDriver standard, and answers its value. */
type Command = (name: string, parameters?: object) => Promise<unknown>

/** The standard's names of keys that have no character. */
const keyCodes: Record<string, string> = {
  Backspace: '\ue003',
  Enter: '\ue007',
  Shift: '\ue008',
  ArrowRight: '\ue014',
}

/** A time is typed part by part, with the key that leads to the next one where the browser doesn't go on by itself. */
function driverOf(command: Command, ...toNextPart: string[]): Driver {
  const act = (id: string, type: string, actions: object[]) =>
    command('PerformActions', { actions: [{ id, type, actions }] })
  const press = (...keys: string[]) => {
    const values = keys.map(key => keyCodes[key] ?? key)
    const strokes = values.flatMap(value => ['keyDown', 'keyUp'].map(type => ({ type, value })))
    return act('keys', 'key', strokes)
  }
  return {
    open: url => command('Navigate', { url }),
    evaluate: expression => command('ExecuteScript', { script: `return ${expression}`, args: [] }),
    tap: (x, y) =>
      act('mouse', 'pointer', [
        { type: 'pointerMove', x: Math.round(x), y: Math.round(y) },
        { type: 'pointerDown', button: 0 },
        { type: 'pointerUp', button: 0 },
      ]),
    press,
    enterTime: time => press(...partsOf(time).flatMap(part => [...part, ...toNextPart])),
    picture: () => command('TakeScreenshot') as Promise<string>,
  }
}

/** As Americans write it: "03", "06", "2024", "01", "30", "PM". */
function partsOf(time: string): string[] {
  const [year, month, day, hour, minute] = time.split(/\D/) as [string, string, string, string, string]
  const hourOfHalf = `${Number(hour) % 12 || 12}`.padStart(2, '0')
  return [month, day, year, hourOfHalf, minute, Number(hour) < 12 ? 'AM' : 'PM']
}

/** Runs until the test has ended. */
function startProgram(name: string, args: string[], env = {}): void {
  const program = spawn(name, args, { stdio: 'ignore', env: { ...process.env, ...env } })
  onTestFinished(async () => {
    program.kill()
    await once(program, 'exit')
  })
}

/** Firefox takes the standard's commands on a socket, each message with its length before it. */
export async function startFirefox(): Promise<Driver> {
  const profile = await mkdtemp(join(tmpdir(), 'firefox-'))
  onTestFinished(() => rm(profile, { recursive: true, maxRetries: 5 }))
  await writeFile(join(profile, 'user.js'), 'user_pref("marionette.port", 0);')
  const size = ['--width', `${window.width}`, '--height', `${window.height}`]
  startProgram('firefox-esr', ['--marionette', '--no-remote', '--profile', profile, ...size])
  const readPort = () => readFile(join(profile, 'MarionetteActivePort'), 'utf8').catch(() => '')
  await expect.poll(readPort).not.toBe('')

  const socket = createConnection(Number(await readPort()), '127.0.0.1')
  const messages = messagesOf(socket)
  // It greets first.
  await messages.next()
  const command: Command = async (name, parameters = {}) => {
    const message = JSON.stringify([0, 0, `WebDriver:${name}`, parameters])
    socket.write(`${Buffer.byteLength(message)}:${message}`)
    const [, , failure, answer] = (await messages.next()).value
    if (failure) throw new Error(JSON.stringify(failure))
    return answer.value
  }
  await command('NewSession')
  return driverOf(command)
}

async function* messagesOf(socket: Socket) {
  let received = Buffer.alloc(0)
  for await (const data of socket) {
    received = Buffer.concat([received, data])
    const start = received.indexOf(':') + 1
    const end = start + Number(received.subarray(0, start - 1))
    if (start === 0 || received.length < end) continue
    yield JSON.parse(String(received.subarray(start, end)))
    received = received.subarray(end)
  }
}

/** Where the standard has its commands. */
const addresses: Record<string, string> = {
  Navigate: 'url',
  ExecuteScript: 'execute/sync',
  PerformActions: 'actions',
  SetWindowRect: 'window/rect',
  TakeScreenshot: 'screenshot',
}

export async function startWebKit(): Promise<Driver> {
  const port = await freePort()
  startProgram('WebKitWebDriver', [`--port=${port}`], {
    // It crashes where threads share the drawing.
    LIBGL_ALWAYS_SOFTWARE: '1',
    LP_NUM_THREADS: '0',
    // Its sandbox doesn't start for root, nor in containers.
    WEBKIT_DISABLE_SANDBOX_THIS_IS_DANGEROUS: '1',
  })
  /** A question without a body asks for something, any other one brings it. */
  const ask = async (address: string, body?: object, method = body ? 'POST' : 'GET') => {
    const request = { method, ...(body && { body: JSON.stringify(body) }) }
    const answer = await fetch(`http://127.0.0.1:${port}/${address}`, request)
    const { value } = await answer.json()
    if (!answer.ok) throw new Error(value.message)
    return value
  }
  await expect.poll(() => ask('status').catch(() => null)).toMatchObject({ ready: true })

  const { sessionId } = await ask('session', { capabilities: {} })
  onTestFinished(() => ask(`session/${sessionId}`, undefined, 'DELETE'))
  const command: Command = (name, parameters) => ask(`session/${sessionId}/${addresses[name]}`, parameters)
  await command('SetWindowRect', window)
  const driver = driverOf(command, 'ArrowRight')
  return {
    ...driver,
    async open(address) {
      await driver.open(address)
      await driver.evaluate(`(${lackMonths})()`)
    },
  }
}

/** Safari on desktops has no field for a month, other than this WebKit. The app tells by it whether pickers offer times. */
function lackMonths(): void {
  const { prototype } = HTMLInputElement
  const type = Object.getOwnPropertyDescriptor(prototype, 'type')!
  const get = function (this: HTMLInputElement) {
    const own = type.get!.call(this)
    return own === 'month' ? 'text' : own
  }
  Object.defineProperty(prototype, 'type', { ...type, get })
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  return port
}
