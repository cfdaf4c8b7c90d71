/** Opens pictures of the demo in the viewer. The markup is the one that organisations' pages need for it. */
import '../input.ts'
import '../paddingBox.ts'
import { elementsOf } from '../../../core/component.ts'
import { listen } from '../../../core/events.ts'
import type { Example } from '../../../core/example.ts'
import { framework } from '../../../core/framework.ts'
import { activatePage } from '../../frame/activatePage.ts'
import { loadPageContainer } from '../../frame/loadPageContainer.ts'
import { newButton } from '../button.ts'
import { newButtonGroup } from '../buttonGroup.ts'
import '../../lists/gridView.ts'
import pages from './pageGalleryImageViewer.example.html?raw'
import viewerMarkup from './pageGalleryImageViewer.html?raw'
import { openGalleryImageViewer, pageGalleryImageViewer } from './pageGalleryImageViewer.ts'

const pictures = [
  { label: 'The fjord', galleryImageFileId: 102, documentFileId: 2 },
  { label: 'A wide view', galleryImageFileId: 103, documentFileId: 3 },
]

function openPicture({ galleryImageFileId, documentFileId }: (typeof pictures)[number]): void {
  if (framework.atLeast('2.2')) openGalleryImageViewer(galleryImageFileId, documentFileId, true)
  else openGalleryImageViewer(galleryImageFileId, true)
}

export default {
  title: 'Picture viewer',
  show(body, { print }) {
    body.innerHTML = pages
    body.firstElementChild!.insertAdjacentHTML('beforeend', viewerMarkup)
    const [container, viewer] = elementsOf(body.querySelectorAll('#mainPageContainer, #pageGalleryImageViewer'))
    listen(container!, 'galleryImageDeleted', ({ detail }) => print('galleryImageDeleted', detail))
    loadPageContainer(() => {
      pageGalleryImageViewer(viewer, 'init')
      container!.addEventListener('click', ({ target }) => {
        if ((target as Element).closest('#galleryImageViewerBackButton')) activatePage('pictures')
      })
      const group = newButtonGroup(body.querySelector('#openers'))
      for (const picture of pictures) newButton(group, { label: picture.label, onClick: () => openPicture(picture) })
      newButton(group, {
        label: 'Two at once',
        onClick() {
          for (const picture of pictures) openPicture(picture)
        },
      })
      newButton(group, {
        label: 'Only to look at',
        onClick() {
          activatePage('pageGalleryImageViewer')
          pageGalleryImageViewer(viewer, 'open', 102, 2, false, { readonly: true })
        },
      })
      activatePage('pictures')
    })
  },
} satisfies Example
