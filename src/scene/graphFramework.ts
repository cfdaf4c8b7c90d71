/**
 * The framework version of the scenes that show graph models. It is the version of the page, except with the script
 * `library/sceneOld.js`, which always has the scenes of framework 2.0.
 */

import { type Framework, framework, frameworkOf } from '../core/framework.ts'

export const usesOldScenes = typeof document !== 'undefined' && document.documentElement.dataset['graph'] === 'old'

export const graphFramework: Framework = usesOldScenes ? frameworkOf('2.0') : framework
