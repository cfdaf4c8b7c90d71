/** English texts that differ in the generations without translations. Importing this file registers them. */
import { messagesAll } from '../../core/locale.ts'

const person = { notPlacedInWorkspaceMessage: '(Not placed in any workspaces)' }

Object.assign(messagesAll, {
  enEarly: { roomvio: { pages: { person } } },
  /** Generation 1_5, where folders of buildings are called maps. */
  enMaps: { roomvio: { pages: { person, search: { navigationFolderHeader: 'Maps' } } } },
})
