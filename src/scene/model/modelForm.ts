/** What differs between the frameworks' readings of a graph model. */
import { formAt } from '../../core/versions.ts'
import { graphFramework, isOldGraph } from '../graphFramework.ts'

export interface ModelForm {
  /**
   * Earlier frameworks turn a template about the fixed axes and write its place into its vertices: the instance itself
   * stands at 0, and scripts count from there. Stored models rely on where each framework puts them.
   */
  placesVertices: boolean
  /** Instances have a size and a hand of their own. */
  scalesInstances: boolean
  /** A texture without places in it is as wide as the shape, not 4 metres. */
  fitsTextures: boolean
  /** Textures are drawn from afar without smaller copies of them. */
  readsTexturesPlainly: boolean
  /** Who asks whether an object has an extra gets the extra itself, not true. */
  answersExtras: boolean
  /** How the warning for an extra that can't be added spells the word: scripts may know the text. */
  parameters: 'parameters' | 'paramters'
}

export const modelForm = formAt<ModelForm>(
  {
    '1.34': {
      placesVertices: true,
      scalesInstances: true,
      fitsTextures: true,
      readsTexturesPlainly: !isOldGraph,
      answersExtras: false,
      parameters: 'parameters',
    },
    '2.1': { parameters: 'paramters' },
    '2.5': {
      placesVertices: false,
      scalesInstances: false,
      fitsTextures: false,
      readsTexturesPlainly: false,
      answersExtras: true,
    },
    '2.6': { scalesInstances: true },
  },
  graphFramework,
)
