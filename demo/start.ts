/** Starts the demo's four servers, each on a port of its own. */

import { fileURLToPath } from 'node:url'
import type { FastifyInstance } from 'fastify'
import { createAppServer } from './app/appServer.ts'
import { createDataManager } from './dataManager/dataManager.ts'
import { generateOrganisation } from './organisation/organisation.ts'
import type { OrganisationSize } from './organisation/records.ts'
import { Sessions } from './vorhold/sessions.ts'
import { createCentralVorhold, createVorhold } from './vorhold/vorhold.ts'

export interface DemoOptions {
  /** The port of the app. The other servers use the next three. With 0, all servers use any free ports. */
  port?: number
  size?: OrganisationSize
  /** The folder of the built app. */
  folder?: string
}

export interface Demo {
  appUrl: string
  vorholdUrl: string
  dataUrl: string
  centralUrl: string
  close(): Promise<void>
}

const host = '127.0.0.1'
const defaultFolder = fileURLToPath(new URL('../dist/demo', import.meta.url))

/** Starts all servers, and returns their URLs. If one of them can't start, the others are closed again. */
export async function startDemo({ port = 4300, size = 'small', folder = defaultFolder }: DemoOptions = {}) {
  // The servers get this object now and read it later, because their URLs are only known when they listen.
  const urls = { appUrl: '', vorholdUrl: '', dataUrl: '', centralUrl: '' }
  const sessions = new Sessions()
  const servers: FastifyInstance[] = [
    createAppServer(folder, urls),
    createVorhold(sessions, urls),
    createDataManager(sessions, generateOrganisation(size)),
    createCentralVorhold(urls),
  ]
  const close = async () => {
    await Promise.all(servers.map(server => server.close()))
  }
  try {
    const [appUrl, vorholdUrl, dataUrl, centralUrl] = await Promise.all(
      servers.map((server, index) => server.listen({ host, port: port === 0 ? 0 : port + index })),
    )
    Object.assign(urls, { appUrl, vorholdUrl, dataUrl, centralUrl })
  } catch (error) {
    await close()
    throw error
  }
  return { ...urls, close } satisfies Demo
}
