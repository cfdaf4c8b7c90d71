/** What generations that speak English alone say in words of their own. Importing this file registers them. */
import { messagesAll } from '../../core/locale.ts'

const person = { notPlacedInWorkspaceMessage: '(Not placed in any workspaces)' }

Object.assign(messagesAll, {
  enEarly: { roomvio: { pages: { person } } },
  /** Calls the folders of buildings maps. */
  enMaps: { roomvio: { pages: { person, search: { navigationFolderHeader: 'Maps' } } } },
})
