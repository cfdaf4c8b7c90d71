import './icons.example.css'
import type { Example } from '../core/example.ts'
import { div } from './elements.ts'
import { newIcon } from './icons.ts'

export default {
  title: 'Icons, by the names that markup gives',
  show(container) {
    const figures = Object.keys(import.meta.glob('./icons/*.svg')).map(file => {
      const name = file.replace(/.*\/(.+)\.svg/, '$1')
      const figure = document.createElement('figure')
      figure.append(newIcon(name), name)
      return figure
    })
    container.append(div('iconExample', ...figures))
    // Nothing in it takes the focus, and the arrow keys are to scroll it.
    container.tabIndex = 0
  },
} satisfies Example
