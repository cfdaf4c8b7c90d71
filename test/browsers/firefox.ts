/**
 * Starts Firefox for a test. It receives the commands of the WebDriver standard through a socket, in a special format:
 * each message is JSON, with its length and a colon before it.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { createConnection, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished } from 'vitest'
import { type Driver, windowSize } from './driver.ts'
import { createWebDriver, type SendCommand, startProgram } from './webDriver.ts'

export async function startFirefox(): Promise<Driver> {
  const socket = createConnection(await startProgramAndGetPort(), '127.0.0.1')
  // The greeting and all responses come from this one generator, so each `next()` takes the
  // message after the one taken before.
  const messages = readMessages(socket)
  // The first message is a greeting, not the response to a command.
  await messages.next()

  // Every command has the id 0, so a response belongs to its command only by its position in the
  // sequence.
  const sendCommand: SendCommand = async (name, parameters = {}) => {
    const message = JSON.stringify([0, 0, `WebDriver:${name}`, parameters])
    // The length counts bytes, not characters: "ø" is one character, but two bytes in UTF-8.
    socket.write(`${Buffer.byteLength(message)}:${message}`)
    const [, , failure, result] = (await messages.next()).value
    if (failure) throw new Error(JSON.stringify(failure))
    return result.value
  }
  await sendCommand('NewSession')
  return createWebDriver(sendCommand)
}

async function startProgramAndGetPort(): Promise<number> {
  const profileFolder = await mkdtemp(join(tmpdir(), 'firefox-'))
  // Removal is tried again if the folder is still busy or not yet empty.
  onTestFinished(() => rm(profileFolder, { recursive: true, maxRetries: 5 }))
  const useFreePort = 'user_pref("marionette.port", 0);'
  // Has to be written before Firefox starts, because it reads its preferences from the profile at
  // startup. With port 0, the system picks a free port.
  await writeFile(join(profileFolder, 'user.js'), useFreePort)
  const sizeOptions = ['--width', `${windowSize.width}`, '--height', `${windowSize.height}`]
  startProgram('firefox-esr', ['--marionette', '--no-remote', '--profile', profileFolder, ...sizeOptions])

  // Until Firefox has written the file, reading fails and gives an empty text, which keeps the
  // poll going.
  const readPort = () => readFile(join(profileFolder, 'MarionetteActivePort'), 'utf8').catch(() => '')
  await expect.poll(readPort).not.toBe('')
  return Number(await readPort())
}

/**
 * Collects data until a message is complete, because a socket may split it anywhere. After
 * `7:{"a"`, the message starts at 2 and ends at 9, but only 6 bytes are there, so it waits for
 * more.
 */
async function* readMessages(socket: Socket) {
  let received = Buffer.alloc(0)
  for await (const data of socket) {
    received = Buffer.concat([received, data])
    const messageStart = received.indexOf(':') + 1
    const messageLength = Number(received.subarray(0, messageStart - 1))
    const messageEnd = messageStart + messageLength
    // Without a colon, `messageStart` is 0 and the length is meaningless: a lone "12" would give
    // the length 1 and seem complete.
    const isComplete = messageStart > 0 && received.length >= messageEnd
    if (!isComplete) continue
    yield JSON.parse(String(received.subarray(messageStart, messageEnd)))
    received = received.subarray(messageEnd)
  }
}
