/**
 * Limits the width of its content on wide screens, so that lines of text remain readable. The style sheet alone does
 * this. The component is only registered because pages name it in their markup.
 */
import '../frame/versionClasses.ts'
import './paddingBox.css'
import { registerComponent } from '../../core/component.ts'

export const paddingBox = registerComponent('paddingBox', { init() {} })
