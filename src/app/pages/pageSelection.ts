/** Lets the user pick one value of a workspace's classification. The page changes nothing itself: its caller does. */
import { registerComponent } from '../../core/component.ts'
import type { Id } from '../../core/ids.ts'

export type SelectionType =
  | 'workspaceType'
  | 'workspaceStatus'
  | 'workspaceRentalStatus'
  | 'workspaceChargeCode'
  | 'workspaceQualityCode'
  | 'workspaceUsageLevel'

/** The value that one workspace has now, or a list with the values of several: null where one has none. */
export type CurrentSelection = Id | null | undefined | (Id | null)[]

export interface Classification {
  id: number
  name: string
}

/** Is told the chosen value, or nothing for "unset". The page stays open until `close` is called. */
export type OnSelect = (value: Classification | undefined, close: () => void) => void

export const pageSelection = registerComponent(
  'pageSelection',
  {
    init() {},
    open(_page, _type: SelectionType, _current: CurrentSelection, _onSelect: OnSelect) {},
  },
  {},
  { setUp: 'onceEach' },
)
