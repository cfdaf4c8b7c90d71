/** The documents and images that the organisation has stored. */

import type { DocumentFile, GalleryImage } from './records.ts'

export const documentFiles: DocumentFile[] = [
  { id: 1, uid: 'documentfile-1', name: 'House rules.pdf', description: 'What to know before you move in' },
  {
    id: 2,
    uid: 'documentfile-2',
    name: 'Fjord.png',
    description: 'The fjord in the evening',
    width: 320,
    height: 240,
    owner: 'surveyinstanceobject/1',
  },
  {
    id: 3,
    uid: 'documentfile-3',
    name: 'Wide <b>view</b> & sky.png',
    description: null,
    width: 2400,
    height: 900,
    owner: 'cleaningactivity/1',
  },
]

/** The gallery's records use other ids than the document files, so that mixing them up causes visible errors. */
const firstGalleryImageId = 100

export const galleryImages: GalleryImage[] = documentFiles
  .filter(({ width }) => width !== undefined)
  .map(({ id, name, description }) => ({
    id: id + firstGalleryImageId,
    uid: `galleryimagefile-${id + firstGalleryImageId}`,
    name,
    description,
    documentFileId: id,
    tags: [],
  }))
