/** Finds the ids of gallery pictures in the arguments of offline operations. */
import type { Id } from '../../core/ids.ts'

/** Some operations identify a gallery picture by its id, others by its record. */
interface PictureArguments {
  galleryImageFileId?: Id
  galleryImageFile?: { id?: Id }
}

/** Returns the id of the picture that an operation reads, updates or deletes. Undefined for other operations. */
export function pictureIdIn(args: PictureArguments): Id | undefined {
  return args.galleryImageFileId ?? args.galleryImageFile?.id
}

/**
 * Whether this is the temporary id that a new picture has on the device until the server has stored the picture. Only
 * temporary ids contain a "_".
 */
export function isTemporaryPictureId(id: Id | undefined): boolean {
  return String(id).includes('_')
}
