/** Opens a document of the server with the device's program for it, and tells the user when that fails. */
import { vorhold } from '../../account/vorhold.ts'
import { dataSources } from '../../catalogue/dataSources.ts'
import { fetchContent } from '../../catalogue/serverCalls.ts'
import { saveAndOpenFile } from '../../core/files.ts'
import type { Id } from '../../core/ids.ts'
import { showErrorPopup } from './errorPopup.ts'

/** Nothing shows that a document is on its way, and who taps once more wants to see it once. */
const onTheirWay = new Set<string>()

/** `label` is how the user knows it, where that isn't the file's name. */
export function openDocument(documentFileId: Id, name: string | null | undefined, label = name ?? ''): void {
  const key = String(documentFileId)
  if (onTheirWay.has(key)) return
  onTheirWay.add(key)
  const onAnyError = () => showErrorPopup(label)
  const open = (content: string) => {
    try {
      saveAndOpenFile(content, name || `file.${extensionFor(content)}`).fail(onAnyError)
    } catch {
      // A desktop browser has no device to save on.
      onAnyError()
    }
  }
  const query = { tdAppId: vorhold.settings.applicationId }
  const end = () => void onTheirWay.delete(key)
  fetchContent(dataSources.documentFile.data.get, documentFileId, query).done(open, onAnyError).done(end, end)
}

/** The device finds its program by the file's name: for one without a name, the server's word for its type has to do. */
const extensionFor = (content: string) => /^data:\w+\/(\w+)/.exec(content)?.[1] ?? 'txt'
