/**
 * Limits the width of its content on wide screens, so that lines of text remain readable. This is done by the
 * stylesheet alone, and the component is only registered because pages contain it in their markup.
 */
import '../frame/versionClasses.ts'
import './paddingBox.css'
import { registerComponent } from '../../core/component.ts'

export const paddingBox = registerComponent('paddingBox', { init() {} })
