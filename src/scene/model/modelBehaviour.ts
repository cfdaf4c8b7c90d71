/** How graph models are built in the different framework versions. */

import type { EulerOrder } from 'three'
import { behaviourAt } from '../../core/versions.ts'
import { graphFramework, usesOldScenes } from '../graphFramework.ts'

export interface ModelBehaviour {
  /**
   * Whether a template instance is a group at the origin, with a second group inside it that has the position, rotation
   * and scale. If scripts move the instance, they set the position of the outer group.
   */
  hasOuterInstanceGroups: boolean
  /** The Euler order of rotations: `ZYX` rotates about the axes of the parent, `XYZ` about the object's own axes. */
  rotationOrder: EulerOrder
  /** Whether an instance's `translation` is subtracted from its position. */
  subtractsTranslation: boolean
  /** Whether a flip along x mirrors the y axis, and a flip along y the x axis. Servers rely on this. */
  swapsFlippedAxes: boolean
  /**
   * Whether FBX models are placed in a simpler way: `translation` is subtracted without rotating it, and flips are
   * ignored.
   */
  usesSimpleFbxPlacement: boolean
  /** Whether the offset that aligns a text (centred, at the top …) is rotated with the text. */
  rotatesTextOffset: boolean
  /** Whether each instance can have its own scale and be mirrored. */
  scalesInstances: boolean
  /**
   * Whether textures are as large as the geometry if it has no texture coordinates. Otherwise, they are 4 metres wide.
   */
  stretchesTextures: boolean
  usesMipmaps: boolean
  /** Whether `hasExtra` returns the extra itself instead of true. */
  hasExtraReturnsExtra: boolean
  /** The warning of `addExtra`. Some versions misspell a word in it, and scripts may compare the message. */
  addExtraWarning: string
}

export const modelBehaviour = behaviourAt<ModelBehaviour>(
  {
    '1.34': {
      hasOuterInstanceGroups: true,
      rotationOrder: 'ZYX',
      subtractsTranslation: true,
      swapsFlippedAxes: false,
      usesSimpleFbxPlacement: true,
      rotatesTextOffset: true,
      scalesInstances: true,
      stretchesTextures: true,
      usesMipmaps: usesOldScenes,
      hasExtraReturnsExtra: false,
      addExtraWarning: 'Could not add extra to object, one of the parameters is not valid.',
    },
    '2.1': { addExtraWarning: 'Could not add extra to object, one of the paramters is not valid.' },
    '2.5': {
      hasOuterInstanceGroups: false,
      rotationOrder: 'XYZ',
      subtractsTranslation: false,
      swapsFlippedAxes: true,
      usesSimpleFbxPlacement: false,
      rotatesTextOffset: false,
      scalesInstances: false,
      stretchesTextures: false,
      usesMipmaps: true,
      hasExtraReturnsExtra: true,
    },
    '2.6': { scalesInstances: true },
  },
  graphFramework,
)
