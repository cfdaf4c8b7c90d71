/** Shows the pictures of a building in the demo, and uploads new ones there. */
import { dataSources } from '../../../catalogue/dataSources.ts'
import type { Example } from '../../../core/example.ts'
import { framework } from '../../../core/framework.ts'
import { newElementWithRole } from '../../elements.ts'
import { newExamplePage } from '../examplePage.ts'
import { type ImageOption, pictureSelect } from './pictureSelect.ts'

/** The demo's Town Hall. All framework versions can load the files of a building. */
const buildingId = 1

function loadPictures(onLoaded: (pictures: ImageOption[]) => void): void {
  dataSources.building.documentFiles.get(buildingId, undefined, (files = []) => {
    const pictures: ImageOption[] = files.map(({ id, galleryImageFileId }) => ({
      galleryImageFileId,
      documentFileId: id,
    }))
    if (framework.atLeast('1.23') || pictures.length === 0) return onLoaded(pictures)
    // Before framework 1.23, the page has to provide the URLs of the thumbnails.
    for (const picture of pictures) {
      dataSources.galleryImageFile.thumbnail.data.fullUri(Number(picture.galleryImageFileId), url => {
        picture.src = url
        if (pictures.every(({ src }) => src)) onLoaded(pictures)
      })
    }
  })
}

export default {
  title: 'Picture select',
  show(body, { print }) {
    const element = newElementWithRole('pictureSelect')
    pictureSelect(element, 'init', {
      fnGetImages: loadPictures,
      fnUploadImage(form, onSuccess, onError) {
        print('upload', Object.fromEntries([...form].map(([name, value]) => [name, String(value)])))
        dataSources.building.documentFile.upload(buildingId, form, onSuccess, { onAnyError: onError })
      },
      fnOnClick: (_event, { src: _src, ...picture }) => print('tap on', picture),
    })
    newExamplePage(body).append(element)
  },
} satisfies Example
