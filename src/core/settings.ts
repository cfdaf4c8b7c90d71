/** The framework's settings, with the app's values in them. Readers take each value at the moment they need it. */
import { buildSettings } from '../platform/buildSettings.ts'

export const settings = {
  unitSettings: { defaultLengthUnit: 'm' },
  commonMobile: {
    application: {
      clientName: 'Roomvio',
      clientNameCamelCase: 'roomvio',
      /** Where neither the user's nor the organisation's settings name a language. */
      defaultLanguage: 'en',
    },
    /** The kinds of servers, by the names under which the signed-in user's record holds their addresses. */
    dataSourceTypes: {
      dataManager: `${buildSettings.makerDomain}.datamanager`,
      vorhold: `${buildSettings.makerDomain}.vorhold`,
    },
    server: { format: { date: 'yyyy-MM-dd' } },
    floorplan: {
      /** The server's factor for the widths of the strokes that it draws. */
      strokeWidthMultiplyer: 15.0,
      selectedWorkspaceFillColor: '#ff0000',
      selectedWorkspaceOpacity: 1.0,
    },
    offlineDB: {
      dbTypePriority: ['SQLite', 'IndexedDB'] as ('SQLite' | 'IndexedDB')[],
      dbName: '',
      dbValues: [] as { name: string; type: 'object' | 'text' | 'integer' | 'float' | 'boolean' }[],
    },
  },
}
