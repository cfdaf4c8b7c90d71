/** The English texts that are different in the generations without translations. Importing this file registers them. */
import { messagesAll } from '../../core/locale.ts'

const person = { notPlacedInWorkspaceMessage: '(Not placed in any workspaces)' }

Object.assign(messagesAll, {
  enEarly: { roomvio: { pages: { person } } },
  /** The texts of generation 1_5, which calls folders of buildings "Maps". */
  enMaps: { roomvio: { pages: { person, search: { navigationFolderHeader: 'Maps' } } } },
})
