/** Publishes the buttons and the info box of floor pictures on `$`, for organisations' scripts. */
import { publish } from '../core/library/publish.ts'
import { actionButton, actionButtons } from './actionButton.ts'
import { infoBox } from './infoBox.ts'

publish({ actionButton, actionButtons, infoBox })
