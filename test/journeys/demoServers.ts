/**
 * The demo's servers for the journeys. Each test file starts its own, so that the faults, expired tokens and changed
 * data of one file don't affect the others.
 */
import { afterAll, afterEach, beforeAll, inject } from 'vitest'
import { type Demo, startDemo } from '../../demo/start.ts'

export let demo: Demo

beforeAll(async () => {
  demo = await startDemo({ port: 0, folder: inject('appFolder') })
})

afterEach(() => removeFaults())

afterAll(() => demo?.close())

/** Sends one of the requests that `demo/README.md` lists under "Control requests". */
function sendControlRequest(serverUrl: string, method: string, command: string, body?: object): Promise<Response> {
  return fetch(`${serverUrl}/control/${command}`, { method, ...(body && { body: JSON.stringify(body) }) })
}

/** Makes some responses of a server slow, wrong or missing until `removeFaults` is called or the test has finished. */
export async function addFault(fault: object, serverUrl = demo.dataUrl): Promise<void> {
  await sendControlRequest(serverUrl, 'POST', 'faults', fault)
}

export async function removeFaults(): Promise<void> {
  await Promise.all([demo.dataUrl, demo.vorholdUrl].map(serverUrl => sendControlRequest(serverUrl, 'DELETE', 'faults')))
}

/** Makes all tokens invalid on the servers. The app only notices that when it sends its next request. */
export async function expireTokens(): Promise<void> {
  await sendControlRequest(demo.vorholdUrl, 'POST', 'expire-tokens')
}

/** Undoes all changes of the data server's records. */
export async function restoreData(): Promise<void> {
  await sendControlRequest(demo.dataUrl, 'POST', 'reset')
}

interface ReceivedRequest {
  method: string
  /** The path and query, exactly as received. */
  url: string
  headers: Record<string, string>
  body: string
}

/** Returns the requests that the data server has received since it was started, or since `clearReceivedRequests`. */
export async function getReceivedRequests(): Promise<ReceivedRequest[]> {
  return (await sendControlRequest(demo.dataUrl, 'GET', 'requests')).json()
}

export async function clearReceivedRequests(): Promise<void> {
  await sendControlRequest(demo.dataUrl, 'DELETE', 'requests')
}
