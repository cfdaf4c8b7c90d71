/** The largest floor of the demo's large organisation. It has 2,000 workspaces and 3,000 components. */
import { startDemo } from '../../demo/start.ts'
import { fetchToken } from '../signInWithoutForm.ts'

const buildingId = 5

export interface LargeFloor {
  buildingId: number
  floorId: number
  dataUrl: string
  /** A token for requests to the data server. */
  token: string
  closeServer(): Promise<void>
}

export async function startServerWithLargeFloor(): Promise<LargeFloor> {
  const demo = await startDemo({ port: 0, size: 'large' })
  const token = await fetchToken(demo, '2_6@example.org')
  const floors = await fetchText(demo.dataUrl, token, `building/${buildingId}/floor`)
  const [floor] = JSON.parse(floors)
  return { buildingId, floorId: floor.id, dataUrl: demo.dataUrl, token, closeServer: demo.close }
}

export async function fetchText(dataUrl: string, token: string, path: string): Promise<string> {
  const response = await fetch(`${dataUrl}/rest/v1/${path}`, { headers: { tdTokenId: token, tdAppId: '3' } })
  return response.text()
}
