import { div, newElementWithRole } from '../../components/elements.ts'
import { listen } from '../../core/events.ts'
import type { Example } from '../../core/example.ts'
import { addFloorButtons } from '../floorButtons.ts'
import { floorplan } from './floorplan.ts'

export default {
  title: 'A floor as the server draws it',
  show(container, { print }) {
    const wrapper = div('')
    Object.assign(wrapper.style, { position: 'relative', height: '100%' })
    const plan = newElementWithRole('floorplan')
    wrapper.append(plan)
    container.append(wrapper)
    floorplan(plan, 'init')
    addFloorButtons(floorplan(plan, 'getActionButtonsContainer')!, {
      setColorPanelOpen: isOpen => print('fill', isOpen),
      fitBest: () => floorplan(plan, 'fitBest'),
      selectAll: () => floorplan(plan, 'selectAllWorkspaces'),
      unselectAll: () => floorplan(plan, 'unselectAllWorkspaces'),
    })
    for (const event of ['workspaceSelected', 'workspaceUnselected'] as const) {
      listen(plan, event, () => print(event, floorplan(plan, 'getSelectedWorkspaceIds')))
    }
    floorplan(plan, 'open', 2, () => print('shown'))
  },
} satisfies Example
