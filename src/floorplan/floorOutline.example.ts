import { div, newElement } from '../components/elements.ts'
import { succeeded } from '../core/deferred.ts'
import type { Example } from '../core/example.ts'
import { actionButton, actionButtons } from './actionButton.ts'
import { newFloorOutline } from './floorOutline.ts'

const areas = { grossarea: 0, netarea: 0 }

/** A room six metres deep, by its left and its right wall. */
const room = (id: number, name: string, left: number, right: number) => ({
  ...areas,
  id,
  name,
  outline: { coords: [left, right, right, left].map((x, corner) => ({ x, y: corner < 2 ? 0 : 6 })) },
  utilityCoord: { x: (left + right) / 2, y: 3 },
})
const rooms = [room(1, 'Office', 0, 5), room(2, 'Meeting room', 5, 13), room(3, 'Store', 13, 16)]

export default {
  title: "A floor's outline, with the buttons over it",
  show(container, { print }) {
    const place = div('')
    place.style.height = '100%'
    const buttons = div(
      '',
      newElement('actionButton', { 'data-icon': 'selall', 'data-label': 'Select all' }),
      newElement('actionButton', { 'data-icon': 'chair', 'data-label': 'Components', 'data-activatable': 'true' }),
    )
    container.append(place, buttons)
    actionButtons(buttons)
    actionButton(buttons.children)
    const picture = newFloorOutline(place, (kind, id) => {
      picture.showSelection(kind, new Set([id]))
      print('selected', kind, id)
    })
    picture.show({
      id: 1,
      getBuildingInfo: () => succeeded({ id: 1, name: 'Harbour House' }),
      getFloors: () => succeeded([]),
      getFloorInfo: () => succeeded({ ...areas, id: 1, name: 'Floor 2', buildingId: 1, buildingName: 'Harbour House' }),
      getWorkspaceInfos: () => succeeded(rooms),
    })
  },
} satisfies Example
