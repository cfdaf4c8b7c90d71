import { registerComponent } from '../core/component.ts'

export const locationMap = registerComponent('locationMap', { init() {} })
