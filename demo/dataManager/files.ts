/** Document files and the gallery's pictures, the uploaded ones included. */
import { Content, Refusal } from '../http/answers.ts'
import type { Call, Routes } from '../http/call.ts'
import type { DocumentFile } from '../organisation/records.ts'
import { pdf } from '../pictures/pdf.ts'
import { scenery } from '../pictures/scenery.ts'
import { resource } from '../tables/resource.ts'
import type { Store } from './store.ts'

const owners = [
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

export function fileRoutes(store: Store): Routes {
  const { documentFiles, galleryImages } = store
  const uploads = new Map<number, Content>()

  function contentOf(file: DocumentFile): Content {
    const uploaded = uploads.get(file.id)
    if (uploaded) return uploaded
    const { width, height } = file
    return width && height
      ? new Content('image/png', scenery(width, height))
      : new Content('application/pdf', pdf(file.name))
  }
  const imageContent = ({ params }: Call) =>
    contentOf(documentFiles.find(String(galleryImages.find(params['id']).documentFileId)))

  async function upload(owner: string, { bytes, headers }: Call) {
    const form = new Response(new Uint8Array(bytes), {
      headers: { 'content-type': headers['content-type'] ?? '' },
    }).formData()
    const parts = await form.catch(() => new FormData())
    const file = [...parts.values()].find(part => part instanceof File)
    if (!file) throw new Refusal(400, 'The form holds no file.')
    // Who sends the file can name it in a field of its own.
    const name = String(parts.get('fileName') ?? file.name)
    const stored = documentFiles.add({ uid: `upload-${name}`, name, description: null, owner })
    uploads.set(stored.id, new Content(file.type, new Uint8Array(await file.arrayBuffer())))
    if (!/\.(jpe?g|png|gif|webp)$/i.test(name)) return stored
    const { id: documentFileId } = stored
    galleryImages.add({ uid: `gallery-${name}`, name, description: null, documentFileId, tags: [] })
    return stored
  }

  const routes: Routes = {
    ...resource('/rest/v1/documentfile', documentFiles),
    'GET /rest/v1/documentfile/:id/data': ({ params }) => contentOf(documentFiles.find(params['id'])),
    'GET /rest/v1/documentfile/:id/galleryimagefile': ({ params }) =>
      galleryImages.findBy('documentFileId', documentFiles.find(params['id']).id),
    ...resource('/rest/v1/galleryimagefile', galleryImages),
    'GET /rest/v1/galleryimagefile/:id/data': imageContent,
    'GET /rest/v1/galleryimagefile/:id/thumbnail/data': imageContent,
    'GET /rest/v1/galleryimagefile/:id/tag': ({ params, query }) => {
      const asked = query.getAll('uniqueTagTypes[]')
      const { tags } = galleryImages.find(params['id'])
      return tags.filter(tag => asked.includes(tag)).map(uniqueType => ({ uniqueType }))
    },
    'PUT /rest/v1/galleryimagefile/:id/tag': ({ params, query }) => {
      galleryImages.find(params['id']).tags = query.getAll('uniqueTagTypes[]')
      return true
    },
  }
  for (const owner of owners) {
    const path = `/rest/v1/${owner}/:id/documentfile`
    const nameOf = ({ params }: Call) => `${owner}/${params['id']}`
    const filesOf = (call: Call) => documentFiles.all().filter(file => file.owner === nameOf(call))
    const imageOf = ({ id }: DocumentFile) => galleryImages.all().find(({ documentFileId }) => documentFileId === id)
    routes[`GET ${path}`] = call => filesOf(call).map(file => ({ ...file, galleryImageFileId: imageOf(file)?.id }))
    routes[`POST ${path}`] = call => upload(nameOf(call), call)
    const imagePath = `/rest/v1/${owner}/:id/galleryimagefile`
    routes[`GET ${imagePath}`] = call => filesOf(call).flatMap(file => imageOf(file) ?? [])
    routes[`POST ${imagePath}`] = async call => imageOf(await upload(nameOf(call), call))
  }
  const ofActivity = '/rest/v1/cleaningactivity/:id'
  routes[`GET ${ofActivity}/workspacegroup/galleryimagefile`] = routes[`GET ${ofActivity}/galleryimagefile`]!
  return routes
}
