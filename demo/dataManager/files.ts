/** The routes of document files and gallery images, including uploads. */

import type { RouteRequest, Routes } from '../http/request.ts'
import { ContentResponse, HttpError } from '../http/responses.ts'
import type { DocumentFile, GalleryImage } from '../organisation/records.ts'
import { createLandscape } from '../pictures/landscape.ts'
import { createPdf } from '../pictures/pdf.ts'
import { resourceRoutes } from '../tables/resourceRoutes.ts'
import type { Store } from './store.ts'

/** The resources whose entities can have files. */
const ownerResources = [
  'navigationfolder',
  'building',
  'floor',
  'workspace',
  'organisation',
  'person',
  'errand',
  'surveyinstanceobject',
  'cleaningactivity',
]

/**
 * Combines the plain routes of the two tables with routes for each kind of owner. A file is a
 * record in `documentFiles`; an image has a second record in `galleryImages` that points to the
 * first.
 */
export function fileRoutes(store: Store): Routes {
  const { documentFiles, galleryImages } = store
  // The bytes of uploads by the id of their document file. The records in the store hold only
  // names and owners, so this map is the one place with the content.
  const uploadedContents = new Map<number, ContentResponse>()

  /** Returns the uploaded content, or generates a picture or a PDF document for the files of the demo. */
  function contentOf(file: DocumentFile): ContentResponse {
    // Has to come first: uploads are stored without width and height, and would otherwise be
    // answered with a generated PDF.
    const uploadedContent = uploadedContents.get(file.id)
    if (uploadedContent) return uploadedContent
    const { width, height } = file
    if (width && height) return new ContentResponse('image/png', createLandscape(width, height))
    return new ContentResponse('application/pdf', createPdf(file.name))
  }

  function handleImageContent({ params }: RouteRequest): ContentResponse {
    // A gallery image has no content of its own. The request goes on to its document file, for
    // thumbnails as well as for full images.
    const { documentFileId } = galleryImages.getOrFail(params['id'])
    return contentOf(documentFiles.getOrFail(documentFileId))
  }

  /** Stores the file from a form, and adds images to the gallery. `owner` is the entity that gets the file. */
  async function storeUpload(owner: string, request: RouteRequest): Promise<DocumentFile> {
    const form = await parseForm(request)
    // Takes the first file in the form, whatever its field is called.
    const file = [...form.values()].find(value => value instanceof File)
    if (!file) throw new HttpError(400, 'The form contains no file.')
    const name = String(form.get('fileName') ?? file.name)
    // The record is added before the content is stored, because the table's result provides the id
    // for the map.
    const documentFile = documentFiles.add({ uid: `upload-${name}`, name, description: null, owner })
    const content = new Uint8Array(await file.arrayBuffer())
    uploadedContents.set(documentFile.id, new ContentResponse(file.type, content))
    // Goes by the extension of the chosen name and not by the content type. "Roof.JPEG" gets into
    // the gallery, "plan.pdf" doesn't.
    const isImage = /\.(jpe?g|png|gif|webp)$/i.test(name)
    if (isImage) {
      const documentFileId = documentFile.id
      galleryImages.add({ uid: `gallery-${name}`, name, description: null, documentFileId, tags: [] })
    }
    return documentFile
  }

  // Returns undefined for documents that aren't images, so callers have to allow for that.
  const findImage = (file: DocumentFile): GalleryImage | undefined =>
    galleryImages.all().find(({ documentFileId }) => documentFileId === file.id)

  /** Creates the routes for the files and images of one kind of entity. */
  function ownerRoutes(resource: string): Routes {
    // Builds the owner key, such as "building/3". Uploads store the same text in `owner`, so both
    // sides have to keep this format.
    const ownerOf = ({ params }: RouteRequest) => `${resource}/${params['id']}`
    const filesOf = (request: RouteRequest) => documentFiles.all().filter(({ owner }) => owner === ownerOf(request))
    const filePath = `/rest/v1/${resource}/:id/documentfile`
    const imagePath = `/rest/v1/${resource}/:id/galleryimagefile`
    return {
      [`GET ${filePath}`]: request =>
        filesOf(request).map(file => ({ ...file, galleryImageFileId: findImage(file)?.id })),
      [`POST ${filePath}`]: request => storeUpload(ownerOf(request), request),
      [`GET ${imagePath}`]: request =>
        filesOf(request)
          .map(findImage)
          .filter(image => image !== undefined),
      // Answers with the gallery record instead of the document file. If the name has no image
      // extension, the file is stored all the same and the result is undefined.
      [`POST ${imagePath}`]: async request => findImage(await storeUpload(ownerOf(request), request)),
    }
  }

  const routes: Routes = {
    ...resourceRoutes('/rest/v1/documentfile', documentFiles),
    'GET /rest/v1/documentfile/:id/data': ({ params }) => contentOf(documentFiles.getOrFail(params['id'])),
    'GET /rest/v1/documentfile/:id/galleryimagefile': ({ params }) =>
      galleryImages.findOrFail('documentFileId', documentFiles.getOrFail(params['id']).id),
    ...resourceRoutes('/rest/v1/galleryimagefile', galleryImages),
    'GET /rest/v1/galleryimagefile/:id/data': handleImageContent,
    'GET /rest/v1/galleryimagefile/:id/thumbnail/data': handleImageContent,
    'GET /rest/v1/galleryimagefile/:id/tag': ({ params, query }) => {
      const requestedTags = query.getAll('uniqueTagTypes[]')
      const { tags } = galleryImages.getOrFail(params['id'])
      // Returns just those of the image's tags that the query asks for. Without the parameter the
      // list is empty.
      return tags.filter(tag => requestedTags.includes(tag)).map(uniqueType => ({ uniqueType }))
    },
    'PUT /rest/v1/galleryimagefile/:id/tag': ({ params, query }) => {
      // Replaces the whole list, so tags that the query leaves out are removed.
      galleryImages.getOrFail(params['id']).tags = query.getAll('uniqueTagTypes[]')
      return true
    },
  }
  for (const resource of ownerResources) Object.assign(routes, ownerRoutes(resource))
  const activityPath = '/rest/v1/cleaningactivity/:id'
  // Reuses the handler that the loop has just created for cleaning activities, so this line has to
  // stay below the loop.
  routes[`GET ${activityPath}/workspacegroup/galleryimagefile`] = routes[`GET ${activityPath}/galleryimagefile`]!
  return routes
}

/** Parses a multipart form. Returns an empty form if the body has another format. */
function parseForm({ body, headers }: RouteRequest): Promise<FormData> {
  // The `Response` is only created because it has a form parser.
  const response = new Response(new Uint8Array(body), {
    headers: { 'content-type': headers['content-type'] ?? '' },
  })
  // A body that can't be parsed becomes an empty form, which `storeUpload` then answers with
  // status 400.
  return response.formData().catch(() => new FormData())
}
