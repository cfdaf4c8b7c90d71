/** The same example with the scene of framework 2.0, which `library/sceneOld.js` still offers in later versions. */

import type { Example } from '../core/example.ts'

export default {
  title: 'Building scene, the old form',
  async show(body, bench) {
    // The scene reads this attribute when it is imported.
    document.documentElement.dataset['graph'] = 'old'
    const { default: example } = await import('./scene.example.ts')
    example.show(body, bench)
  },
} satisfies Example
