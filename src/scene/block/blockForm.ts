/** What the block scene does otherwise in the framework's versions. */
import { formatDecimal } from '../../core/format/values.ts'
import type { Framework } from '../../core/framework.ts'
import { formAt } from '../../core/versions.ts'
import type { RingWidth } from './rooms.ts'

export interface BlockForm {
  /** A symbol's offset is taken before the symbol is turned, and so turns with it. */
  isOffsetTurned: boolean
  /** What is mirrored from front to back is also turned halfway round. */
  turnsWhenFlipped: boolean
  ringWidth: RingWidth
  /** How high symbols lie above the floor. */
  symbolHeight: number
  writeArea(area: number): string
  /** Circles show letters with their number, where the page knows some. */
  hasLetters: boolean
  /** The methods that came later. */
  lacks: readonly string[]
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

export const blockForm = (framework: Framework) =>
  formAt<BlockForm>(
    {
      '1.21': {
        isOffsetTurned: false,
        turnsWhenFlipped: false,
        ringWidth: size => Math.min(Math.max(0.05 * size, 0.2), 0.4),
        symbolHeight: 0.005,
        writeArea: String,
        hasLetters: false,
        lacks: [...iconMethods, ...borderMethods, ...labelMethods],
      },
      '1.22': { ringWidth: size => 0.025 * size, lacks: iconMethods },
      '1.23': {
        isOffsetTurned: true,
        turnsWhenFlipped: true,
        symbolHeight: 0.015,
        writeArea: formatDecimal,
        lacks: [],
      },
      '2.0': { hasLetters: true },
    },
    framework,
  )
