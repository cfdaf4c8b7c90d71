/** Opens a document of the server with the device's program for it, and tells the user when that fails. */
import { vorhold } from '../../account/vorhold.ts'
import { dataSources } from '../../catalogue/dataSources.ts'
import { saveAndOpenFile } from '../../core/files.ts'
import type { Id } from '../../core/ids.ts'
import { tellOfFailure } from './errorPopup.ts'

export function openDocument(documentFileId: Id, name: string): void {
  const events = tellOfFailure(name)
  const open = (content: string) => {
    try {
      saveAndOpenFile(content, name).fail(events.onAnyError)
    } catch {
      // A desktop browser has no device to save on.
      events.onAnyError()
    }
  }
  dataSources.documentFile.data.get(documentFileId, { tdAppId: vorhold.settings.applicationId }, open, events)
}
