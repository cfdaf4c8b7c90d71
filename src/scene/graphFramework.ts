/**
 * The framework version whose scenes show graph models. Normally, this is the framework version of the page. Pages with
 * the script `library/sceneOld.js` always get the scenes of framework 2.0.
 */

import { type Framework, framework, frameworkOf } from '../core/framework.ts'

export const usesOldScenes = typeof document !== 'undefined' && document.documentElement.dataset['graph'] === 'old'

export const graphFramework: Framework = usesOldScenes ? frameworkOf('2.0') : framework
