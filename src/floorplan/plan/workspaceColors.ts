/**
 * Colours the workspaces on the drawing. Each workspace has a background shape, which is below its selectable shape.
 */
import type { Id } from '../../core/ids.ts'
import { toCssColorOrWhite, white } from '../fill/colors.ts'
import type { Fill } from '../floorView.ts'
import { createSVGColorPatternElement } from './dotPattern.ts'
import { findById } from './drawing.ts'
import { getGraphicsPlan } from './floorplanState.ts'

const backgroundIdPrefix = 'wsB'
const backgroundOf = (workspaceId: Id) => findById(backgroundIdPrefix + workspaceId)

/** Fills the workspace with a colour, or with a pattern of several colours. Without `fill`, makes it white. */
export function setWorkspaceColor(element: Element, workspaceId: Id, fill?: Fill | null): void {
  resetWorkspaceColor(workspaceId)
  const background = backgroundOf(workspaceId)
  if (!background || !fill) return
  if (typeof fill === 'string') {
    background.style.fill = toCssColorOrWhite(fill)
    return
  }
  const definitions = getGraphicsPlan(element)?.querySelector('defs')
  if (!definitions) return
  const patternId = createSVGColorPatternElement(definitions, fill.map(toCssColorOrWhite))
  background.style.fill = `url("#${patternId}")`
}

export function resetWorkspaceColor(workspaceId: Id): void {
  const background = backgroundOf(workspaceId)
  if (!background) return
  const patternId = /^url\("#(.+)"\)/.exec(background.style.fill)?.[1]
  if (patternId) findById(patternId)?.remove()
  background.style.fill = white
  background.style.opacity = '1'
}

export function resetWorkspaceColors(element: Element): void {
  for (const { id } of getGraphicsPlan(element)!.querySelectorAll('.workspaceBack')) {
    resetWorkspaceColor(id.slice(backgroundIdPrefix.length))
  }
}
