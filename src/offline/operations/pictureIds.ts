/** The ids of gallery pictures in the arguments of offline operations. */
import type { Id } from '../../core/ids.ts'

/** The arguments with which operations name a gallery picture: its id, or its whole record. */
interface PictureArguments {
  galleryImageFileId?: Id
  galleryImageFile?: { id?: Id }
}

/** Returns the id of the gallery picture that an operation reads, updates or deletes. Other operations have none. */
export function pictureIdIn(args: PictureArguments): Id | undefined {
  return args.galleryImageFileId ?? args.galleryImageFile?.id
}

/**
 * Whether the id of a picture is temporary. The device gives temporary ids to new pictures until the server has stored
 * them. Only these ids contain a "_".
 */
export function isTemporaryPictureId(id: Id | undefined): boolean {
  return String(id).includes('_')
}
