import { dataSources } from '../../../catalogue/dataSources.ts'
import type { Example } from '../../../core/example.ts'
import { newElement } from '../../elements.ts'
import { newExamplePage } from '../examplePage.ts'
import { type PictureSelectOptions, pictureSelect } from './pictureSelect.ts'

/** The demo's errand 17, for as long as the servers run. */
const errandId = 17

const options: PictureSelectOptions = {
  fnGetImages(show) {
    dataSources.errand.documentFiles.get(errandId, { includeGalleryImageFile: true }, files =>
      show(files.map(({ id, galleryImageFileId }) => ({ galleryImageFileId, documentFileId: id }))),
    )
  },
  fnUploadImage(form, onSuccess, onError) {
    dataSources.errand.documentFile.upload(errandId, form, onSuccess, { onAnyError: onError })
  },
}

export default {
  title: 'Picture select',
  show(body, { print }) {
    const element = newElement('pictureSelect')
    pictureSelect(element, {
      ...options,
      fnUploadImage(form, ...answers) {
        print('upload', Object.fromEntries([...form].map(([name, value]) => [name, String(value)])))
        options.fnUploadImage!(form, ...answers)
      },
      fnOnClick: (_event, { src, ...picture }) => print('tap on', picture),
    })
    newExamplePage(body).append(element)
  },
} satisfies Example
