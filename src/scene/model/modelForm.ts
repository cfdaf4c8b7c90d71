/** How graph models are built in the different framework versions. */

import type { EulerOrder } from 'three'
import { formAt } from '../../core/versions.ts'
import { graphFramework, usesOldScenes } from '../graphFramework.ts'

export interface ModelForm {
  /**
   * Whether the object of a template instance stays at the origin, and only the shape in it is moved. The positions
   * that scripts set are relative to the origin then.
   */
  keepsInstancesAtOrigin: boolean
  /** The order of rotations. `ZYX` rotates about the fixed axes, `XYZ` about the object's own axes. */
  rotationOrder: EulerOrder
  /** Whether an instance's `translation` is subtracted from its position. */
  subtractsTranslation: boolean
  /** Whether a flip along x mirrors the y axis, and a flip along y the x axis. Servers rely on this. */
  swapsFlippedAxes: boolean
  /** Whether FBX models have their own rules: `translation` is subtracted without rotation, and flips are ignored. */
  placesFbxModelsDifferently: boolean
  /** Whether the offset between a text's position and its origin is rotated with the text. */
  rotatesTextOffset: boolean
  /** Whether each instance can have its own scale and be mirrored. */
  scalesInstances: boolean
  /** Whether textures without coordinates are stretched to the size of the shape. Otherwise, they are 4 metres wide. */
  stretchesTextures: boolean
  usesMipmaps: boolean
  /** Whether `hasExtra` returns the extra itself instead of true. */
  hasExtraReturnsExtra: boolean
  /** The spelling of a word in the warning of `addExtra`. It depends on the version, and scripts may check it. */
  parametersSpelling: 'parameters' | 'paramters'
}

export const modelForm = formAt<ModelForm>(
  {
    '1.34': {
      keepsInstancesAtOrigin: true,
      rotationOrder: 'ZYX',
      subtractsTranslation: true,
      swapsFlippedAxes: false,
      placesFbxModelsDifferently: true,
      rotatesTextOffset: true,
      scalesInstances: true,
      stretchesTextures: true,
      usesMipmaps: usesOldScenes,
      hasExtraReturnsExtra: false,
      parametersSpelling: 'parameters',
    },
    '2.1': { parametersSpelling: 'paramters' },
    '2.5': {
      keepsInstancesAtOrigin: false,
      rotationOrder: 'XYZ',
      subtractsTranslation: false,
      swapsFlippedAxes: true,
      placesFbxModelsDifferently: false,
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
