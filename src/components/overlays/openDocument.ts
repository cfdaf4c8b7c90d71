/** Opens a document of the server in the app that the device uses for its type. */
import { vorhold } from '../../account/vorhold.ts'
import { dataSources } from '../../catalogue/dataSources.ts'
import { fetchContent } from '../../catalogue/serverCalls.ts'
import { saveAndOpenFile } from '../../core/files.ts'
import type { Id } from '../../core/ids.ts'
import { showErrorPopup } from './errorPopup.ts'

/** The ids of documents that are being loaded. Each opens once, even if the user taps again in the meantime. */
const pendingDocuments = new Set<string>()

/**
 * Loads the document and opens it. If that fails, reports it in a popup that names the document by its label: the name
 * that the user knows.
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
      // Desktop browsers can't save the file.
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

/** Returns "pdf" for "application/pdf". The device chooses the app by the extension, also for files without a name. */
const extensionFor = (dataUrl: string) => /^data:\w+\/(\w+)/.exec(dataUrl)?.[1] ?? 'txt'
