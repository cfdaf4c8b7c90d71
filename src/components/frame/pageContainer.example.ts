/** Pages that share bars, and one with a header of its own. */
import '../forms/input.ts'
import '../forms/paddingBox.ts'
import { elementsOf } from '../../core/component.ts'
import { listen } from '../../core/events.ts'
import type { Example } from '../../core/example.ts'
import { hooks } from '../../core/hooks.ts'
import '../lists/texts.ts'
import { activatePage, pageSignalLoading } from './activatePage.ts'
import { loadPageContainer } from './loadPageContainer.ts'
import { navBar, navBarItem } from './navBar.ts'
import markup from './pageContainer.example.html?raw'
import { pageContainer } from './pageContainer.ts'
import './tabBar.ts'

const pages = ['home', 'signals', 'detail']

function signalForASecond(signal: (on: boolean) => void): () => void {
  return () => {
    signal(true)
    setTimeout(signal, 1000, false)
  }
}

export default {
  title: 'Pages and their bars',
  show(body, { print }) {
    hooks.getPageTransition = (oldPage, newPage) =>
      oldPage && (pages.indexOf(oldPage) < pages.indexOf(newPage) ? 'fromRight' : 'fromLeft')
    body.innerHTML = markup
    loadPageContainer(() => {
      const [container] = elementsOf(body.querySelector('[data-role="pageContainer"]'))
      listen(container!, 'activated', () => {
        const link = navBar(document.querySelector('[data-role="navBar"]'), 'getActiveItemLink')
        if (link) activatePage(link)
      })
      listen(container!, 'pageActivated', ({ detail }) => {
        print('pageActivated', detail)
        navBarItem(document.querySelector(`[data-role="navBarItem"][data-link="${detail.pageName}"]`), 'activate', true)
      })
      const signalContainer = (on: boolean) => pageContainer(container, 'signalLoading', on)
      body.querySelector('#loadSignalButton')!.addEventListener('click', signalForASecond(signalContainer))
      body.querySelector('#pageSignalButton')!.addEventListener('click', signalForASecond(pageSignalLoading))
      activatePage('home')
    })
  },
} satisfies Example
