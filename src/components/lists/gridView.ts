/** A list that consists of blocks, with an optional title above them. */
import '../frame/versionClasses.ts'
import './gridView.css'
import { registerComponent } from '../../core/component.ts'
import { type Content, childrenWithRole, setContent } from '../elements.ts'
import { gridViewBlock } from './gridViewBlock.ts'

/**
 * Setting up the grid also sets up its header and blocks, and each block sets up its own header
 * and items. One call is therefore enough for the whole list.
 */
export const gridView = registerComponent('gridView', {
  init(grid) {
    gridViewHeader(childrenWithRole(grid, 'gridViewHeader'), 'init')
    gridViewBlock(childrenWithRole(grid, 'gridViewBlock'), 'init')
  },
  setHeaderLabel(grid, label: Content) {
    gridViewHeader(childrenWithRole(grid, 'gridViewHeader'), 'setLabel', label)
  },
})

/**
 * The title has level 1 and the headers of blocks have level 2.
 */
export const gridViewHeader = registerComponent('gridViewHeader', {
  init(header) {
    header.role = 'heading'
    header.ariaLevel = '1'
  },
  setLabel: setContent,
})
