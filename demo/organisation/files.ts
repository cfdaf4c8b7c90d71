/** The documents and pictures that are stored with the organisation's data. */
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

/** Their ids differ from the document files', so that the two cannot be taken for each other unnoticed. */
export const galleryImages: GalleryImage[] = documentFiles
  .filter(({ width }) => width)
  .map(({ id, name, description }) => ({
    id: id + 100,
    uid: `galleryimagefile-${id + 100}`,
    name,
    description,
    documentFileId: id,
    tags: [],
  }))
