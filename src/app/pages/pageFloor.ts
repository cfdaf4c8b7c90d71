/** The floor that the user has reached: its workspaces and furniture, as a list and as a picture, and what is selected. */
import { registerComponent } from '../../core/component.ts'
import '../../core/events.ts'

declare module '../../core/events.ts' {
  interface Events {
    /** The selected workspaces are others, or may be. */
    workspaceSelectionChanged: null
  }
}

export type SelectionType = 'workspace' | 'component'

export const pageFloor = registerComponent(
  'pageFloor',
  {
    init() {},
    open(_page, _floorId: number, _dontClearSelection?: boolean, _onComplete?: () => void, _reload?: boolean) {},
    refresh(_page, _dontClearSelection?: boolean, _onComplete?: () => void) {},
    clearSelections() {},
    selectWorkspace(_page, _id: number, _dontTriggerSelectEvent?: boolean) {},
    enableWorkspaceSelectionType() {},
    /** Answers at once when the building is known, and never when it cannot be read or the floor has changed. */
    askBuildingId(_page, _onAnswer: (buildingId: number) => void) {},
  },
  {
    getFloorId: (): number | undefined => undefined,
    selectionType: (): SelectionType => 'workspace',
    getNumberOfSelectedWorkspaces: () => 0,
    getSelectedWorkspaceIds: (): number[] => [],
    getSelectedComponentIds: (): number[] => [],
  },
  { setUp: 'onceEach' },
)
