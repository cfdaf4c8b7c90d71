/** What the map's info box tells about a building: its name, and a button for each floor. */
import './buildingBox.css'
import { ask, askList } from '../catalogue/ask.ts'
import { dataSources } from '../catalogue/dataSources.ts'
import type { Floor } from '../catalogue/records.ts'
import { div } from '../components/elements.ts'
import { answerOf } from '../core/deferred.ts'
import { hooks } from '../core/hooks.ts'
import { buildNavigationNodeName } from '../core/names.ts'

/** Undefined when the server doesn't tell both the building and its floors. */
export async function buildingBoxContent(buildingId: number): Promise<HTMLElement | undefined> {
  const { building } = dataSources
  const record = await answerOf(ask(building.get, buildingId, undefined))
  const floors = record && (await answerOf(askList(building.floors.get, buildingId, { orderBy: 'name' })))
  if (!floors) return undefined
  const label = `${buildNavigationNodeName(record)} floors:`
  const box = div('mapInfoBox', div('label', label), div('buttons', ...floors.map(floorButton)))
  const markEdge = () => box.classList.toggle('goesOn', box.scrollTop + box.clientHeight < box.scrollHeight - 1)
  box.addEventListener('scroll', markEdge)
  new ResizeObserver(markEdge).observe(box)
  return box
}

function floorButton(floor: Floor): HTMLElement {
  const button = document.createElement('button')
  button.type = 'button'
  button.className = 'button'
  button.textContent = buildNavigationNodeName(floor)
  button.addEventListener('click', () => hooks.selectFloor(floor.id))
  return button
}
