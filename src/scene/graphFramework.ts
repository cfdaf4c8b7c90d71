/**
 * The framework version whose scene of graph models a page gets: the page's own, or what the later ones still carry of 2.0
 * beside theirs. `library/sceneOld.js` asks for that one.
 */
import { type Framework, framework, frameworkOf } from '../core/framework.ts'

export const isOldGraph = typeof document !== 'undefined' && document.documentElement.dataset['graph'] === 'old'

export const graphFramework: Framework = isOldGraph ? frameworkOf('2.0') : framework
