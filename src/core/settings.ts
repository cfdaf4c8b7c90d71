/** The framework's settings. Read each value when you need it, because scripts can change the settings at any time. */
import { buildSettings } from '../platform/buildSettings.ts'

export const settings = {
  unitSettings: { defaultLengthUnit: 'm' },
  commonMobile: {
    application: {
      clientName: 'Roomvio',
      clientNameCamelCase: 'roomvio',
      /** Used if neither the user's nor the organisation's settings contain a language. */
      defaultLanguage: 'en',
    },
    /** The types of servers. The signed-in user's record contains the URL of each server under its type. */
    dataSourceTypes: {
      dataManager: `${buildSettings.makerDomain}.datamanager`,
      vorhold: `${buildSettings.makerDomain}.vorhold`,
    },
    server: { format: { date: 'yyyy-MM-dd' } },
    floorplan: {
      /** The factor by which the server multiplies the width of the lines that it draws. */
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
