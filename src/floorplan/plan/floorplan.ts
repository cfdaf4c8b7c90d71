/**
 * A floor as the server draws it. The user drags, pinches and taps the drawing, which holds all that is true of it: what
 * is selected, how workspaces are coloured, where the view stands. Scripts read it there.
 */
import './floorplan.css'
import { dataSources } from '../../catalogue/dataSources.ts'
import type { ComponentInfo, FloorWorkspaceInfo } from '../../catalogue/records.ts'
import type { RequestEvents } from '../../catalogue/requestEvents.ts'
import { expectList } from '../../catalogue/responseContent.ts'
import { childWithClass, div, emptyElement } from '../../components/elements.ts'
import { pageContainer } from '../../components/frame/pageContainer.ts'
import { newSpinner } from '../../components/frame/spinner.ts'
import { parseDrawingMarkup } from '../../components/markup.ts'
import { runIfFunction } from '../../core/callbacks.ts'
import { isInitialized, registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { raise } from '../../core/events.ts'
import { framework } from '../../core/framework.ts'
import { type Id, sameId } from '../../core/ids.ts'
import { locale } from '../../core/locale.ts'
import { mergeOptions } from '../../core/options.ts'
import { type ElementRecords, getRecord, putRecord, removeRecord } from '../../core/records.ts'
import { runInSequence } from '../../core/runInSequence.ts'
import { settings } from '../../core/settings.ts'
import { type LoadTracker, trackLoads } from '../../core/trackLoads.ts'
import { actionButton, actionButtons } from '../actionButton.ts'
import { toCssColorOrWhite, white } from '../fill/colors.ts'
import { type SelectionType, selectionType } from '../floorButtons.ts'
import { infoBox } from '../infoBox.ts'
import { setPictureFailure } from '../pictureFailure.ts'
import { newSvgElement } from '../svgElement.ts'
import { addDeskLabels } from './deskLabels.ts'
import { createSVGColorPatternElement } from './dotPattern.ts'
import { LegibleTexts } from './legibleTexts.ts'
import { matrixWithinGroup } from './matrices.ts'
import { PanZoom } from './panZoom.ts'
import { placeOfName, widthAt } from './placeOfName.ts'

declare module '../../core/events.ts' {
  interface Events {
    workspaceSelected: null
    workspaceUnselected: null
    workspaceComponentSelected: null
    workspaceComponentUnselected: null
    /** All that the server tells of the floor stands on its plan. Comes again when more of it has come. */
    floorLoaded: null
  }
}

declare module '../../core/records.ts' {
  interface ElementRecords {
    /** What stands on the floor that a plan shows, in the server's order. */
    workspaces: FloorWorkspaceInfo[]
    components: ComponentInfo[]
  }
}

const defaults = {
  allowZoomAndPan: true,
  allowWorkspaceSelection: true,
  allowWorkspaceComponentSelection: true,
}

export interface FloorplanOptions extends Partial<typeof defaults> {
  onWorkspaceClick?: (workspaceId: number) => void
  onWorkspaceComponentClick?: (componentId: number) => void
}

interface State {
  readonly options: typeof defaults & FloorplanOptions
  readonly panZoom: PanZoom
  readonly loads: LoadTracker
  floorId?: number | undefined
  /** The names and labels of the floor shown. */
  texts: LegibleTexts
  /** Whether something of the floor is being asked for. */
  isLoading?: boolean
  /** Ends what is still being asked for the labels of the floor's desks. */
  labelling?: AbortController | undefined
  /** The desks whose people could not be read; undefined while none has been asked about. */
  unlabelled?: ComponentInfo[] | undefined
}

const { startLife, stateOf } = componentState<State>('floorplan')

const getGraphics = (element: Element) => childWithClass(element, 'graphics')
const getGraphicsPlan = (element: Element) => getGraphics(element)?.querySelector<HTMLElement>(':scope > .plan') ?? null
const getActionButtonsContainer = (element: Element) =>
  getGraphics(element)?.querySelector<HTMLElement>(':scope > .actionButtons') ?? null

function signalLoading(element: Element, on?: boolean): void {
  element.classList.toggle('loading', on === true)
}

// The parts of the drawing, which the server names.

const byId = <Part extends Element = SVGGraphicsElement>(id: string) => document.getElementById(id) as Part | null

function drawing() {
  const [svg, group] = [byId<SVGSVGElement>('svgDrawing'), byId('svgDrawingGroup')]
  return svg && group ? { svg, group } : undefined
}

/** A kind of what can be selected: its elements' ids begin with `prefix`, and all of them stand in the group. */
interface Kind {
  readonly prefix: string
  readonly group: string
  readonly selected: 'workspaceSelected' | 'workspaceComponentSelected'
  readonly unselected: 'workspaceUnselected' | 'workspaceComponentUnselected'
}

const workspaces: Kind = {
  prefix: 'wsF',
  group: 'workspacesFrontGroup',
  selected: 'workspaceSelected',
  unselected: 'workspaceUnselected',
}
const components: Kind = {
  prefix: 'scol',
  group: 'workspaceCompOutlinesGroup',
  selected: 'workspaceComponentSelected',
  unselected: 'workspaceComponentUnselected',
}

/** From how many pixels to a unit of the drawing its walls are seen as wide. */
const closeBy = 20

const allSelected = ({ group }: Kind) => [...(byId(group)?.querySelectorAll<SVGGraphicsElement>('.selected') ?? [])]

// Opening a floor.

/** The floor that is open already is asked only for what it lacks, and what stands of it stays. */
function open(element: HTMLElement, floorId: number, onComplete?: () => void): void {
  const state = stateOf(element)
  if (!sameId(floorId, state.floorId)) {
    leaveFloor(element)
    state.floorId = floorId
  } else if (state.isLoading) return
  load(element, floorId, onComplete)
}

function leaveFloor(element: HTMLElement): void {
  const state = stateOf(element)
  state.labelling?.abort()
  state.labelling = undefined
  state.unlabelled = undefined
  state.panZoom.leaveDrawing()
  removeRecord(element, 'workspaces')
  removeRecord(element, 'components')
  emptyElement(getGraphicsPlan(element)!)
}

const hasDeskLabels = () => framework.atLeast('1.18')
const graphicsQuery = { incWsComps: 'true', incFlComps: 'true' }

/** The bars of pages that aren't shown are outside the document, and come back. */
function placesOfIds(): ParentNode[] {
  const container = document.querySelector('[data-role="pageContainer"]')
  // An organisation's page may have one that is set up later, or never.
  if (!isInitialized(container)) return [document]
  const bars = [pageContainer(container, 'getStoredPageHeaders'), pageContainer(container, 'getStoredPageFooters')]
  return [document, ...bars.flatMap(stored => Object.values(stored ?? {}))]
}

/** The requests follow one another, whatever becomes of each. What a newer floor has overtaken does nothing any more. */
function load(element: HTMLElement, floorId: number, onComplete?: () => void): void {
  const state = stateOf(element)
  const isNewest = state.loads.start()
  const { workspaces, graphics } = dataSources.floor
  const keep =
    <Name extends 'workspaces' | 'components'>(name: Name) =>
    (infos: ElementRecords[Name]) => {
      if (isNewest()) putRecord(element, name, infos)
    }
  let markup = ''
  const keepMarkup = (answer = '') => {
    markup = answer
  }
  const wasDrawn = drawing() !== undefined
  const missing: ((events: RequestEvents) => void)[] = []
  if (!getRecord(element, 'workspaces')) {
    missing.push(events => workspaces.infos.get(floorId, undefined, expectList(keep('workspaces'), events), events))
  }
  if (!getRecord(element, 'components')) {
    const { infos } = workspaces.components
    const componentQuery = hasDeskLabels() ? { includeAttributes: 'true' } : undefined
    missing.push(events => infos.get(floorId, componentQuery, expectList(keep('components'), events), events))
  }
  if (!wasDrawn) missing.push(events => graphics.get(floorId, graphicsQuery, keepMarkup, events))
  if (missing.length === 0) {
    labelDesks(element)
    return
  }

  const end = () => {
    if (!isNewest()) return
    state.isLoading = false
    if (!wasDrawn) {
      getGraphicsPlan(element)!.replaceChildren(parseDrawingMarkup(markup, '#svgDrawing', placesOfIds()))
      showDrawing(element, /<style\b/i.test(markup))
    }
    showRecords(element)
    raise(element, 'floorLoaded')
    runIfFunction(onComplete)
  }
  state.isLoading = true
  setPictureFailure(getGraphics(element)!)
  if (!wasDrawn) signalLoading(element, true)
  runInSequence(
    missing.map(ask => onComplete => {
      if (isNewest()) ask({ onComplete })
    }),
    end,
  )
}

function showDrawing(element: HTMLElement, hasStyleSheet: boolean): void {
  const state = stateOf(element)
  showGroup('floorCompOutlinesGroup', false)
  if (takesClicks(element, components)) enableSelectionType(selectionType())
  state.texts = new LegibleTexts()
  signalLoading(element, false)
  const shapes = [...getGraphicsPlan(element)!.querySelectorAll<SVGElement>('.workspaceFront, .workspaceComponent')]
  // A question to the browser makes it work out the styles of a whole floor: none without need, and all before one is changed.
  const opacityOf = (shape: SVGElement) =>
    hasStyleSheet ? getComputedStyle(shape).opacity : shape.style.opacity || shape.getAttribute('opacity')
  const transparent = shapes.filter(shape => Number.parseFloat(opacityOf(shape) ?? '') === 0)
  for (const shape of transparent) shape.classList.add('unpainted')
  state.panZoom.enterDrawing()
}

/** Writes on the drawing what its records tell. */
function showRecords(element: HTMLElement): void {
  for (const workspace of getRecord(element, 'workspaces') ?? []) addWorkspaceLabel(workspace, stateOf(element))
  labelDesks(element)
}

/** Those whose people can't be read now are labelled when the floor is opened again. */
function labelDesks(element: HTMLElement): void {
  const state = stateOf(element)
  const desks = state.unlabelled?.splice(0) ?? getRecord(element, 'components')
  tellMissing(element)
  if (!hasDeskLabels() || !desks || !drawing()) return
  state.unlabelled ??= []
  state.labelling ??= new AbortController()
  const { unlabelled } = state
  addDeskLabels(desks, state.texts, state.labelling.signal, desk => {
    if (unlabelled.push(desk) === 1) tellMissing(element)
  })
}

/** Says so in the picture while the drawing is missing, or something that is to be written on it. */
function tellMissing(element: HTMLElement): void {
  const { floorId, unlabelled } = stateOf(element)
  const isDrawn = drawing() !== undefined
  const hasRecords = getRecord(element, 'workspaces') && getRecord(element, 'components')
  const isWhole = isDrawn && hasRecords && !unlabelled?.length
  setPictureFailure(getGraphics(element)!, isWhole ? null : () => open(element, floorId!), isDrawn)
}

/** 0.3 points, in the drawing's units. */
const nameHeight = 0.4
/** Of every letter, as in all typefaces of fixed width. */
const letterWidth = 0.6 * nameHeight

function addWorkspaceLabel({ id, name }: FloorWorkspaceInfo, { texts, panZoom }: State): void {
  const outline = byId(`wsT${id}`) ? null : byId(`wsF${id}`)
  const pathData = outline?.getAttribute('d') ?? ''
  const place = placeOfName(pathData)
  if (!outline || !place) return
  const label = newSvgElement('text', {
    id: `wsT${id}`,
    class: 'ownName',
    ...place,
    fill: 'black',
    stroke: 'none',
    style: 'font-weight:normal;font-size:0.3pt;text-anchor:middle',
  })
  label.textContent = name ?? ''
  const across = Math.min(widthAt(place, pathData) / (letterWidth * label.textContent.length), 1)
  const matrix = matrixWithinGroup(outline)
  // Where the drawing counts upwards, the name would stand on its head and read backwards.
  const down = panZoom.isMirrored(matrix) ? -across : across
  const own = outline.getAttribute('transform') ?? ''
  if (own || down < 1) {
    const aside = `translate(${place.x * (1 - across)} ${place.y * (1 - down)})`
    label.setAttribute('transform', `${own} ${aside} scale(${across} ${down})`.trim())
  }
  outline.after(label)
  texts.add(label, place, nameHeight * across, matrix, true)
}

// Taps.

function takesClicks(element: Element, kind: Kind): boolean {
  const { options } = stateOf(element)
  return kind === workspaces
    ? options.allowWorkspaceSelection || options.onWorkspaceClick !== undefined
    : options.allowWorkspaceComponentSelection || options.onWorkspaceComponentClick !== undefined
}

function click(element: HTMLElement, target: Element): void {
  const { options, panZoom } = stateOf(element)
  // A component may be drawn in several pieces.
  const tapped = target.closest('.workspaceFront, .ownName, .workspaceComponent')
  if (!tapped || panZoom.isGesture) return
  const id = Number(tapped.id.replace(/^\D+/, ''))
  if (!tapped.matches('.workspaceComponent')) {
    if (options.allowWorkspaceSelection) toggle(element, workspaces, id)
    options.onWorkspaceClick?.(id)
  } else {
    if (options.allowWorkspaceComponentSelection) toggle(element, components, id)
    options.onWorkspaceComponentClick?.(id)
  }
}

// The selection.

function mark(shape: SVGGraphicsElement | null, isSelected: boolean): void {
  if (!shape) return
  const { selectedWorkspaceFillColor, selectedWorkspaceOpacity } = settings.commonMobile.floorplan
  shape.classList.toggle('selected', isSelected)
  shape.classList.toggle('unpainted', !isSelected)
  shape.style.opacity = String(isSelected ? selectedWorkspaceOpacity : 0)
  shape.style.fill = isSelected ? selectedWorkspaceFillColor : white
}

/** The event tells of every call, also of one that found everything as it was. */
function select(element: HTMLElement, kind: Kind, id: Id, dontTriggerSelectEvent?: boolean, zoom?: boolean): void {
  mark(byId(kind.prefix + id), true)
  if (zoom) zoomTo(element, kind, id)
  if (!dontTriggerSelectEvent) raise(element, kind.selected)
}

function unselect(element: HTMLElement, kind: Kind, id: Id): void {
  mark(byId(kind.prefix + id), false)
  raise(element, kind.unselected)
}

function toggle(element: HTMLElement, kind: Kind, id: Id): void {
  if (byId(kind.prefix + id)?.classList.contains('selected')) unselect(element, kind, id)
  else select(element, kind, id)
}

function selectAll(element: HTMLElement, kind: Kind, infos: readonly { id: number }[] = []): void {
  for (const { id } of infos) mark(byId(kind.prefix + id), true)
  if (infos.length > 0) raise(element, kind.selected)
}

function unselectAll(element: HTMLElement, kind: Kind): void {
  for (const shape of allSelected(kind)) mark(shape, false)
  raise(element, kind.unselected)
}

const selectedIds = (kind: Kind) => allSelected(kind).map(({ id }) => Number(id.slice(kind.prefix.length)))

function zoomTo(element: Element, { prefix }: Kind, id: Id): void {
  const shape = byId(prefix + id)
  if (shape) stateOf(element).panZoom.frame(shape)
}

function showGroup(id: string, isShown: boolean): void {
  byId(id)?.style.setProperty('display', isShown ? '' : 'none')
}

/** The button's page hears of the change, and clears what was selected of the other type. */
function enableSelectionType(type: SelectionType): void {
  showGroup(workspaces.group, type === 'workspace')
  showGroup(components.group, type === 'component')
  showGroup('floorCompOutlinesGroup', false)
  const button = byId<HTMLElement>('selectionTypeButton')
  const isActive = actionButton(button, 'isActive') === true
  if (isActive !== (type === 'component')) actionButton(button, isActive ? 'deactivate' : 'activate')
}

// Colours.

function setWorkspaceColor(element: Element, id: Id, color?: string | readonly string[] | null): void {
  resetWorkspaceColor(id)
  const back = byId(`wsB${id}`)
  if (!back || !color) return
  const definitions = getGraphicsPlan(element)?.querySelector('defs')
  if (typeof color === 'string') back.style.fill = toCssColorOrWhite(color)
  else if (definitions) {
    back.style.fill = `url("#${createSVGColorPatternElement(definitions, color.map(toCssColorOrWhite))}")`
  }
}

function resetWorkspaceColor(id: Id): void {
  const back = byId(`wsB${id}`)
  if (!back) return
  const [, pattern] = /^url\("#(.+)"\)/.exec(back.style.fill) ?? []
  if (pattern) byId(pattern)?.remove()
  back.style.fill = white
  back.style.opacity = '1'
}

function showWorkspaceText(id: Id, show?: boolean): void {
  byId(`wsT${id}`)?.style.setProperty('display', show === true ? 'inline' : 'none')
}

export const floorplan = registerComponent(
  'floorplan',
  {
    init(element, options: FloorplanOptions = {}) {
      emptyElement(element)
      const plan = div('plan')
      const buttons = div('')
      const box = div('')
      const graphics = div('graphics', plan, buttons)
      element.append(
        div('loadingScreen', div('', locale.msgMobileCommon.floorplanLoadingText), newSpinner()),
        graphics,
        box,
      )
      actionButtons(buttons)
      infoBox(box)
      startLife(element, life => {
        const panZoom = new PanZoom(drawing, sight => {
          state.texts.update(sight)
          byId(workspaces.group)?.classList.toggle('seenClosely', sight.pixelsPerUnit > closeBy)
        })
        const texts = new LegibleTexts()
        const state: State = { options: mergeOptions(defaults, options), panZoom, loads: trackLoads(life), texts }
        if (state.options.allowZoomAndPan) panZoom.follow(graphics, life)
        plan.addEventListener('click', event => click(element, event.target as Element), { signal: life })
        const sizes = new ResizeObserver(() => panZoom.measure())
        sizes.observe(plan)
        life.addEventListener('abort', () => {
          sizes.disconnect()
          state.labelling?.abort()
        })
        return state
      })
      element.classList.toggle('movable', stateOf(element).options.allowZoomAndPan)
      element.classList.toggle('takesWorkspaces', takesClicks(element, workspaces))
      element.classList.toggle('takesComponents', takesClicks(element, components))
    },
    open,

    selectWorkspace: (element, id: Id, dontTriggerSelectEvent?: boolean, zoom?: boolean) =>
      select(element, workspaces, id, dontTriggerSelectEvent, zoom),
    unselectWorkspace: (element, id: Id) => unselect(element, workspaces, id),
    toggleWorkspace: (element, id: Id) => toggle(element, workspaces, id),
    selectAllWorkspaces: element => selectAll(element, workspaces, getRecord(element, 'workspaces')),
    unselectAllWorkspaces: element => unselectAll(element, workspaces),

    selectWorkspaceComponent: (element, id: Id, dontTriggerSelectEvent?: boolean, zoom?: boolean) =>
      select(element, components, id, dontTriggerSelectEvent, zoom),
    unselectWorkspaceComponent: (element, id: Id) => unselect(element, components, id),
    toggleWorkspaceComponent: (element, id: Id) => toggle(element, components, id),
    selectAllWorkspaceComponents: element => selectAll(element, components, getRecord(element, 'components')),
    unselectAllWorkspaceComponents: element => unselectAll(element, components),

    enableWorkspaceSelectionType: () => enableSelectionType('workspace'),
    enableWorkspaceComponentSelectionType: () => enableSelectionType('component'),

    setWorkspaceColor,
    resetWorkspaceColor: (_element, id: Id) => resetWorkspaceColor(id),
    resetWorkspaceColors(element) {
      for (const { id } of getGraphicsPlan(element)!.querySelectorAll('.workspaceBack'))
        resetWorkspaceColor(id.slice(3))
    },
    showWorkspaceText: (_element, id: Id, show?: boolean) => showWorkspaceText(id, show),
    hideWorkspaceTextForAllExcept(element, workspaceIds: readonly Id[]) {
      const shown = new Set(workspaceIds.map(String))
      for (const { id } of getRecord(element, 'workspaces') ?? []) showWorkspaceText(id, shown.has(String(id)))
    },

    fitBest: element => stateOf(element).panZoom.fitBest(),
    zoomWorkspace: (element, id: Id) => zoomTo(element, workspaces, id),
    zoomWorkspaceComponent: (element, id: Id) => zoomTo(element, components, id),
    signalLoading,
  },
  {
    getFloorId: element => stateOf(element).floorId,
    getNumberOfSelectedWorkspaces: () => allSelected(workspaces).length,
    getSelectedWorkspaceIds: () => selectedIds(workspaces),
    getNumberOfSelectedWorkspaceComponents: () => allSelected(components).length,
    getSelectedWorkspaceComponentIds: () => selectedIds(components),
    getGraphics,
    getGraphicsPlan,
    getInfoBox: element => childWithClass(element, 'infoBox'),
    getActionButtonsContainer,
    getActionButtons: element => [
      ...(getActionButtonsContainer(element)?.querySelectorAll(':scope > .actionButton') ?? []),
    ],
  },
  { takesNull: Object.keys(defaults) },
)
