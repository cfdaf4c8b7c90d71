/** A container with padding around its content. */
import '../frame/versionClasses.ts'
import './paddingBox.css'
import { registerComponent } from '../../core/component.ts'

export const paddingBox = registerComponent('paddingBox', { init() {} })
