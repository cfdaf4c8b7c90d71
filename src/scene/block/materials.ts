/** The materials that all block scenes share. The materials for the colours of workspaces are in `materialCache.ts`. */

import { DoubleSide, LineBasicMaterial, type Material, MeshLambertMaterial } from 'three'
import { LineMaterial } from 'three/examples/jsm/lines/LineMaterial.js'
import '../core/threeSetup.ts'
import type { StructurePart } from './structure.ts'

const opaque = (color: string) => new MeshLambertMaterial({ color })

const frameMaterial = opaque('#ffffff')

export const structureMaterials: Record<StructurePart, Material> = {
  wall: opaque('#9dc1e4'),
  column: opaque('#629ad1'),
  glass: new MeshLambertMaterial({ color: '#7777ff', transparent: true, opacity: 0.5 }),
  doorLeaf: opaque('#dddddd'),
  doorFrame: frameMaterial,
  windowFrame: frameMaterial,
  doorHandle: opaque('#333333'),
}

export const materials = {
  doorSwing: new LineBasicMaterial({ color: '#000000' }),
  /** Draws the filled polygons of furniture in the colours of their vertices. */
  symbolFill: new MeshLambertMaterial({ vertexColors: true }),
  /** Draws the lines of furniture in the colours of their vertices. */
  symbolLine: new LineBasicMaterial({ vertexColors: true }),
  /** Draws ceilings, and workspaces that have no colour yet. */
  plain: opaque('#dddddd'),
  /**
   * The invisible areas that receive taps on furniture. Double-sided, because the areas of mirrored components face
   * down.
   */
  hitArea: new MeshLambertMaterial({ transparent: true, opacity: 0, side: DoubleSide }),
  marker: opaque('#dd3333'),
  markerLine: new LineMaterial({ color: '#dd3333', linewidth: 2 }),
  paper: new MeshLambertMaterial({ color: '#dd3333', transparent: true, opacity: 0.5 }),
  visibleBorder: new LineBasicMaterial({ color: '#808080' }),
  invisibleBorder: new LineBasicMaterial({ color: '#808080', transparent: true, opacity: 0 }),
}

const sharedMaterials = new Set<Material>([...Object.values(structureMaterials), ...Object.values(materials)])

export const isShared = (material: Material) => sharedMaterials.has(material)
