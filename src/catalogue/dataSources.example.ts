import type { Example } from '../core/example.ts'
import { dataSources } from './dataSources.ts'

export default {
  title: 'A call to the data server, as the signed-in user',
  show(_container, { print }) {
    dataSources.navigation.primary.get({}, print, { onAnyError: print })
  },
} satisfies Example
