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
function control(serverUrl: string, method: string, command: string, body?: object): Promise<Response> {
  return fetch(`${serverUrl}/control/${command}`, { method, ...(body && { body: JSON.stringify(body) }) })
}

/** Makes some responses of a server slow, wrong or missing until the test has finished, or calls `removeFaults`. */
export async function addFault(fault: object, serverUrl = demo.dataUrl): Promise<void> {
  await control(serverUrl, 'POST', 'faults', fault)
}

export async function removeFaults(): Promise<void> {
  await Promise.all([demo.dataUrl, demo.vorholdUrl].map(serverUrl => control(serverUrl, 'DELETE', 'faults')))
}

/** Signs all users out on the servers. Their devices don't know it yet. */
export async function expireTokens(): Promise<void> {
  await control(demo.vorholdUrl, 'POST', 'expire-tokens')
}

/** Undoes all changes of the data server's records. */
export async function restoreData(): Promise<void> {
  await control(demo.dataUrl, 'POST', 'reset')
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
  return (await control(demo.dataUrl, 'GET', 'requests')).json()
}

export async function clearReceivedRequests(): Promise<void> {
  await control(demo.dataUrl, 'DELETE', 'requests')
}
