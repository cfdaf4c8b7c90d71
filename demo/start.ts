/**
 * Starts the demo: the built app, the organisation's Vorhold service, the data manager and the central Vorhold service,
 * each on an origin of its own.
 */
import { fileURLToPath } from 'node:url'
import type { FastifyInstance } from 'fastify'
import { newAppServer } from './app/appServer.ts'
import { newDataManager } from './dataManager/dataManager.ts'
import { describeOrganisation } from './organisation/describe.ts'
import type { Size } from './organisation/size.ts'
import { Sessions } from './vorhold/sessions.ts'
import { newCentralVorhold, newVorhold } from './vorhold/vorhold.ts'

export interface DemoOptions {
  /** The app's port; the other servers take the next ones. 0 takes free ports. */
  port?: number
  size?: Size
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

export async function startDemo(options: DemoOptions = {}): Promise<Demo> {
  const { port = 4300, size = 'small', folder = fileURLToPath(new URL('../dist/demo', import.meta.url)) } = options
  const urls = { appUrl: '', vorholdUrl: '', dataUrl: '', centralUrl: '' }
  const sessions = new Sessions()
  const servers: FastifyInstance[] = [
    newAppServer(folder, urls),
    newVorhold(sessions, urls),
    newDataManager(sessions, describeOrganisation(size)),
    newCentralVorhold(urls),
  ]
  const close = async () => {
    await Promise.all(servers.map(server => server.close()))
  }
  try {
    const [appUrl, vorholdUrl, dataUrl, centralUrl] = await Promise.all(
      servers.map((server, index) => server.listen({ host, port: port === 0 ? 0 : port + index })),
    )
    Object.assign(urls, { appUrl, vorholdUrl, dataUrl, centralUrl })
  } catch (failure) {
    await close()
    throw failure
  }
  return { ...urls, close }
}
