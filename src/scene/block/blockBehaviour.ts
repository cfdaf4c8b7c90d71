/** Describes how the block scene behaves in the different framework versions. */

import { formatDecimal } from '../../core/format/values.ts'
import { framework } from '../../core/framework.ts'
import { behaviourAt } from '../../core/versions.ts'

export interface BlockBehaviour {
  /**
   * Whether the offset of a component (`transX` and `transY`) is rotated together with its symbol. Otherwise, the
   * offset is along the axes of the floor.
   */
  rotatesOffset: boolean
  /** Whether components that are flipped vertically (`flipY`) are also rotated by 180 degrees. */
  flipYAlsoRotates: boolean
  /** Returns the width of the ring around a selected object of this size. */
  ringWidth(size: number): number
  /** The height of the furniture's symbols above the floor, in metres. */
  symbolHeight: number
  formatArea(area: number): string
  /**
   * Whether the circles on workspaces show the field `letterAndNumber` of the host's data. If this is false, or if the
   * field is empty, they show the field `number`.
   */
  showsLetters: boolean
  /** The methods that the block scene doesn't have in this framework version. */
  missingMethods: readonly string[]
}

const iconMethods = ['createComponentIcons', 'setComponentColor']
const borderMethods = [
  'setWorkspaceBorder',
  'setAllWorkspaceBorders',
  'clearWorkspaceBorderSelections',
  'updateWorkspaceBorderSelections',
]
const labelMethods = [
  'addComponentAttributeIdLabel',
  'removeComponentAttributeIdLabel',
  'removeAllComponentAttributeIdLabels',
]

export const blockBehaviour = () =>
  behaviourAt<BlockBehaviour>(
    {
      '1.21': {
        rotatesOffset: false,
        flipYAlsoRotates: false,
        ringWidth: size => Math.min(Math.max(0.05 * size, 0.2), 0.4),
        symbolHeight: 0.005,
        formatArea: String,
        showsLetters: false,
        missingMethods: [...iconMethods, ...borderMethods, ...labelMethods],
      },
      '1.22': { ringWidth: size => 0.025 * size, missingMethods: iconMethods },
      '1.23': {
        rotatesOffset: true,
        flipYAlsoRotates: true,
        symbolHeight: 0.015,
        formatArea: formatDecimal,
        missingMethods: [],
      },
      '2.0': { showsLetters: true },
    },
    framework,
  )
