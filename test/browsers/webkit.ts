/**
 * Starts WebKit, the engine of Safari, for a test. It receives the commands of the WebDriver standard as HTTP requests.
 */
import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'
import { expect, onTestFinished } from 'vitest'
import { type Driver, windowSize } from './driver.ts'
import { createWebDriver, type SendCommand, startProgram } from './webDriver.ts'

/** The paths of the commands in the URLs of the requests. */
const commandPaths: Record<string, string> = {
  Navigate: 'url',
  ExecuteScript: 'execute/sync',
  PerformActions: 'actions',
  SetWindowRect: 'window/rect',
  TakeScreenshot: 'screenshot',
}

export async function startWebKit(): Promise<Driver> {
  const port = await findFreePort()
  startProgram('WebKitWebDriver', [`--port=${port}`], {
    // WebKit crashes if the software that replaces the graphics card uses several threads.
    LIBGL_ALWAYS_SOFTWARE: '1',
    LP_NUM_THREADS: '0',
    // The sandbox doesn't start for the user root, nor in containers.
    WEBKIT_DISABLE_SANDBOX_THIS_IS_DANGEROUS: '1',
  })
  const driverUrl = `http://127.0.0.1:${port}`
  await expect.poll(() => request('GET', `${driverUrl}/status`).catch(() => null)).toMatchObject({ ready: true })

  const { sessionId } = await request('POST', `${driverUrl}/session`, { capabilities: {} })
  const sessionUrl = `${driverUrl}/session/${sessionId}`
  onTestFinished(() => request('DELETE', sessionUrl))
  const sendCommand: SendCommand = (name, parameters) =>
    request(parameters ? 'POST' : 'GET', `${sessionUrl}/${commandPaths[name]}`, parameters)
  await sendCommand('SetWindowRect', windowSize)

  const driver = createWebDriver(sendCommand, { keyToNextTimePart: 'ArrowRight' })
  return {
    ...driver,
    async open(url) {
      await driver.open(url)
      await driver.evaluate(`(${disableMonthInputs})()`)
    },
  }
}

async function request(method: string, url: string, body?: object) {
  const response = await fetch(url, { method, ...(body && { body: JSON.stringify(body) }) })
  const { value } = await response.json()
  if (!response.ok) throw new Error(value.message)
  return value
}

/**
 * Runs in the page. Disables fields for months, which this WebKit has, but Safari on desktops doesn't. In browsers
 * without them, the app lets users type the time of a day, because the browser's picker doesn't offer it.
 */
function disableMonthInputs(): void {
  const { prototype } = HTMLInputElement
  const typeProperty = Object.getOwnPropertyDescriptor(prototype, 'type')!
  Object.defineProperty(prototype, 'type', {
    ...typeProperty,
    get(this: HTMLInputElement) {
      const type = typeProperty.get!.call(this)
      return type === 'month' ? 'text' : type
    },
  })
}

async function findFreePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  return port
}
