/** A container with room around its content. */
import './paddingBox.css'
import { registerComponent } from '../core/component.ts'

export const paddingBox = registerComponent('paddingBox', { init() {} })
