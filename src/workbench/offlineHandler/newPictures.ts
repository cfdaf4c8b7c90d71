/** Creates and reads new pictures, which are stored as changes on the device until the server has them. */
import { framework } from '../../core/framework.ts'
import type { Id } from '../../core/ids.ts'
import { pictureIdIn } from '../../offline/operations/pictureIds.ts'
import type { FormEntries, NewChange, WriteArguments } from './change.ts'
import { toBinaryString, toDataUrl } from './server.ts'

/** Creates the change that uploads a new picture, and gives the picture a temporary id. */
export function createPictureUpload(operationId: number, args: WriteArguments, formData: FormData): NewChange {
  const newPictureId = `${Date.now()}_${Math.floor(Math.random() * 1e9)}`
  const otherEntries: FormEntries = [...formData].filter(([name]) => name !== 'fileName')
  // A picture without a name gets a unique one: copies of a picture are later found on the server by the name.
  const fileName = formData.get('fileName') || `${newPictureId}.jpeg`
  const formEntries: FormEntries = [...otherEntries, ['fileName', fileName]]
  return { CBID: operationId, args: { ...args, formData: formEntries }, state: 'waiting', newPictureId }
}

/** Creates the form with which a new picture is uploaded. */
export function createFormData({ args }: NewChange): FormData {
  const form = new FormData()
  for (const [name, value] of args.formData!) form.append(name, value)
  return form
}

export const fileNameOf = (pictureUpload: NewChange) => String(createFormData(pictureUpload).get('fileName'))

/** Creates the record that pages get for a new picture as long as the server doesn't have one. */
export function createPictureRecord(pictureUpload: NewChange) {
  return { id: pictureUpload.newPictureId!, name: fileNameOf(pictureUpload) }
}

/**
 * Returns the content of a new picture in the same format as the server: before framework 2.2 as text with one
 * character for each byte, since then as a data URL.
 */
export async function readPictureContent({ args }: NewChange): Promise<string | undefined> {
  const values = args.formData!.map(([, value]) => value)
  const file = values.find(value => value instanceof Blob)
  if (!file) return undefined
  return framework.atLeast('2.2') ? toDataUrl(file) : toBinaryString(file)
}

/** Replaces the temporary id of a picture in the arguments with its id on the server, if the picture is uploaded. */
export function replaceTemporaryPictureId<Args extends WriteArguments>(
  args: Args,
  serverPictureIds: ReadonlyMap<string, Id>,
): Args {
  const id = serverPictureIds.get(String(pictureIdIn(args)))
  if (id === undefined) return args
  const { galleryImageFile } = args
  if (galleryImageFile) return { ...args, galleryImageFile: { ...galleryImageFile, id } }
  return { ...args, galleryImageFileId: id }
}
