/**
 * English texts for the old versions of the app, up to 1_26. These versions aren't translated, and some of their texts
 * are different from the newer English ones. Importing this file registers the texts.
 */
import { messagesAll } from '../../core/locale.ts'

const person = { notPlacedInWorkspaceMessage: '(Not placed in any workspaces)' }

Object.assign(messagesAll, {
  enEarly: { roomvio: { pages: { person } } },
  /** The texts of version 1_5, which calls folders of buildings "Maps". */
  enMaps: { roomvio: { pages: { person, search: { navigationFolderHeader: 'Maps' } } } },
})
