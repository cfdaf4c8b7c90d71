/** The same page with the scene that frameworks 2.1 to 2.6 still carry of an earlier one. */
import type { Example } from '../core/example.ts'

export default {
  title: 'Building scene, the old form',
  async show(body, bench) {
    document.documentElement.dataset['graph'] = 'old'
    const { default: example } = await import('./scene.example.ts')
    example.show(body, bench)
  },
} satisfies Example
