/** What stands over the picture of a floor, on `$`. */
import { publish } from '../core/library/publish.ts'
import { actionButton, actionButtons } from './actionButton.ts'
import { infoBox } from './infoBox.ts'

publish({ actionButton, actionButtons, infoBox })
