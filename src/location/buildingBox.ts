/** The content of the map's info box for a building: its name, and a button for each floor. */
import './buildingBox.css'
import { dataSources } from '../catalogue/dataSources.ts'
import type { Floor } from '../catalogue/records.ts'
import { fetchContent, fetchList } from '../catalogue/serverCalls.ts'
import { div } from '../components/elements.ts'
import { valueOrUndefined } from '../core/deferred.ts'
import { hooks } from '../core/hooks.ts'
import { buildNavigationNodeName } from '../core/names.ts'

/** Loads the building and its floors, and creates the content. Returns undefined if a request fails. */
export async function loadBuildingBoxContent(buildingId: number): Promise<HTMLElement | undefined> {
  const { building } = dataSources
  const buildingRecord = await valueOrUndefined(fetchContent(building.get, buildingId, undefined))
  if (!buildingRecord) return undefined
  const floors = await valueOrUndefined(fetchList(building.floors.get, buildingId, { orderBy: 'name' }))
  if (!floors) return undefined
  const label = `${buildNavigationNodeName(buildingRecord)} floors:`
  const content = div('mapInfoBox', div('label', label), div('buttons', ...floors.map(createFloorButton)))
  fadeLowerEdgeUntilScrolledToEnd(content)
  return content
}

function fadeLowerEdgeUntilScrolledToEnd(content: HTMLElement): void {
  const updateFade = () => {
    const hasMoreBelow = content.scrollTop + content.clientHeight < content.scrollHeight - 1
    content.classList.toggle('goesOn', hasMoreBelow)
  }
  content.addEventListener('scroll', updateFade)
  new ResizeObserver(updateFade).observe(content)
}

function createFloorButton(floor: Floor): HTMLElement {
  const button = document.createElement('button')
  button.type = 'button'
  button.className = 'button'
  button.textContent = buildNavigationNodeName(floor)
  button.addEventListener('click', () => hooks.selectFloor(floor.id))
  return button
}
