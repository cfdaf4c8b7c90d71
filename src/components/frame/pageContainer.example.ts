/** Shows two pages that share their header and footer, and a third one with a different header. */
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
import type { TransitionName } from './transitions.ts'

const pagesFromLeftToRight = ['home', 'signals', 'detail']

function showForASecond(setShown: (isShown: boolean) => void): void {
  setShown(true)
  setTimeout(setShown, 1000, false)
}

function chooseTransition(oldPage: string | undefined, newPage: string): TransitionName | undefined {
  if (!oldPage) return undefined
  const isToTheRight = pagesFromLeftToRight.indexOf(newPage) > pagesFromLeftToRight.indexOf(oldPage)
  return isToTheRight ? 'fromRight' : 'fromLeft'
}

export default {
  title: 'Pages and their bars',
  show(body, { print }) {
    hooks.getPageTransition = chooseTransition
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
      const coverContainer = (isLoading: boolean) => pageContainer(container, 'signalLoading', isLoading)
      body.querySelector('#loadSignalButton')!.addEventListener('click', () => showForASecond(coverContainer))
      body.querySelector('#pageSignalButton')!.addEventListener('click', () => showForASecond(pageSignalLoading))
      activatePage('home')
    })
  },
} satisfies Example
