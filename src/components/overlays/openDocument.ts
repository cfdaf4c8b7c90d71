/** Opens documents from the server with the apps that the device uses for their types. */
import { vorhold } from '../../account/vorhold.ts'
import { dataSources } from '../../catalogue/dataSources.ts'
import { fetchContent } from '../../catalogue/serverCalls.ts'
import { saveAndOpenFile } from '../../core/files.ts'
import type { Id } from '../../core/ids.ts'
import { showErrorPopup } from './errorPopup.ts'

/** The ids of the documents that are being loaded. Further taps on such a document are ignored. */
const pendingDocuments = new Set<string>()

/**
 * Loads the document and opens it. If that fails, a popup shows `label`, the name by which the user knows the document.
 */
export function openDocument(documentFileId: Id, fileName: string | null | undefined, label = fileName ?? ''): void {
  const documentKey = String(documentFileId)
  if (pendingDocuments.has(documentKey)) return
  pendingDocuments.add(documentKey)

  const reportFailure = () => showErrorPopup(label)
  const openContent = (dataUrl: string) => {
    try {
      saveAndOpenFile(dataUrl, fileName || `file.${extensionFor(dataUrl)}`).fail(reportFailure)
    } catch {
      // `saveAndOpenFile` throws an error in desktop browsers, because they can't save the file.
      reportFailure()
    }
  }
  const removePending = () => {
    pendingDocuments.delete(documentKey)
  }
  const query = { tdAppId: vorhold.settings.applicationId }
  fetchContent(dataSources.documentFile.data.get, documentFileId, query)
    .done(openContent, reportFailure)
    .done(removePending, removePending)
}

/**
 * Returns "pdf" for "application/pdf". Even a file without a name needs an extension, by which devices choose the app.
 */
const extensionFor = (dataUrl: string) => /^data:\w+\/(\w+)/.exec(dataUrl)?.[1] ?? 'txt'
