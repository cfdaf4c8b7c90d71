/** Shows a list with blocks of all kinds: with links, with a selection, with two columns, and one that is loading. */
import type { Example } from '../../core/example.ts'
import { createGridViewItem } from './factories.ts'
import { gridView } from './gridView.ts'
import { gridViewBlock } from './gridViewBlock.ts'
import { gridViewItem } from './gridViewItem.ts'

/**
 * The markup holds only what a page would declare. Setting it up adds the rest, such as the icons,
 * the arrows and the spinners. `columnsBlock` has no items container, so one is created for it,
 * with two columns inside. The class `loading` on the last block is the one that `signalLoading`
 * toggles.
 */
const markup = `
  <div data-role="gridView">
    <div data-role="gridViewHeader">Harbour House</div>
    <div data-role="gridViewBlock" data-collapsible="true" data-moveable="true">
      <div data-role="gridViewBlockHeader">Rooms</div>
      <div class="items">
        <div data-role="gridViewItem" data-displayType="link">Meeting room 2.14</div>
        <div data-role="gridViewItem" data-displayType="link">Office 2.15</div>
        <div data-role="gridViewItem" data-displayType="link">Office 2.16, by the window on the quiet side of the courtyard, with room for four</div>
      </div>
    </div>
    <div data-role="gridViewBlock" data-collapsible="true" data-moveable="true">
      <div data-role="gridViewBlockHeader">Colour the floor by</div>
      <div class="items">
        <div class="selected" data-role="gridViewItem" data-displayType="selectable" data-selectable="true" data-selectionGroup="fill">None</div>
        <div data-role="gridViewItem" data-displayType="selectable" data-selectable="true" data-selectionGroup="fill">Type</div>
        <div data-role="gridViewItem" data-displayType="selectable" data-selectable="true" data-selectionGroup="fill">Status</div>
      </div>
    </div>
    <div id="columnsBlock" data-role="gridViewBlock" data-doubleColumn="true">
      <div data-role="gridViewBlockHeader">In two columns when the screen is upright</div>
    </div>
    <div class="loading" data-role="gridViewBlock" data-collapsible="true">
      <div data-role="gridViewBlockHeader">Still loading</div>
    </div>
  </div>`

export default {
  title: 'Lists',
  show(container) {
    container.innerHTML = markup
    // The markup has one outermost element, so `container.children` is just the grid. This call
    // must come before the loop, because `getColumn1` and `getColumn2` find nothing until the
    // block has been set up.
    gridView(container.children, 'init')
    const columns = container.querySelector('#columnsBlock')
    const colours = { Office: '#7aa6d1', 'Meeting room': '#e8b04a', Storage: '#9aa5b1' }
    Object.entries(colours).forEach(([name, colour], index) => {
      const item = createGridViewItem()
      gridViewItem(item, 'setValue', name)
      gridViewItem(item, 'setColor', colour)
      // Office and Meeting room have the indices 0 and 1 and go to the first column. Storage has
      // the index 2 and goes to the second. Without a column, the item would be dropped silently.
      gridViewBlock(columns, index < 2 ? 'getColumn1' : 'getColumn2')?.append(item)
    })
  },
} satisfies Example
