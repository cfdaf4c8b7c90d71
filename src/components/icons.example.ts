import './icons.example.css'
import type { Example } from '../core/example.ts'
import { div } from './elements.ts'
import { newIcon } from './icons.ts'

export default {
  title: 'Icons by name',
  show(container) {
    const figures = Object.keys(import.meta.glob('./icons/*.svg')).map(file => {
      const name = file.replace(/.*\/(.+)\.svg/, '$1')
      const figure = document.createElement('figure')
      figure.append(newIcon(name), name)
      return figure
    })
    container.append(div('iconExample', ...figures))
    // Lets the arrow keys scroll the icons: nothing in the container can have the focus.
    container.tabIndex = 0
  },
} satisfies Example
