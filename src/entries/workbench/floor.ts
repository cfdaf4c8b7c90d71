/** An example of a floor's picture, and of the buttons over it. */
import { succeeded } from '../../core/deferred.ts'
import { actionButton, actionButtons } from '../../floorplan/actionButton.ts'
import { newFloorOutline } from '../../floorplan/floorOutline.ts'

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

export function showFloor(container: HTMLElement, buttons: HTMLElement): void {
  const picture = newFloorOutline(container, (kind, id) => picture.showSelection(kind, new Set([id])))
  picture.show({
    id: 1,
    getBuildingInfo: () => succeeded({ id: 1, name: 'Harbour House' }),
    getFloors: () => succeeded([]),
    getFloorInfo: () => succeeded({ ...areas, id: 1, name: 'Floor 2', buildingId: 1, buildingName: 'Harbour House' }),
    getWorkspaceInfos: () => succeeded(rooms),
  })
  actionButtons(buttons)
  actionButton(buttons.children)
}
