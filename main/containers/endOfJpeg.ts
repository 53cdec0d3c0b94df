import { withCameraFile } from './cameraFile.ts';
import { END_OF_IMAGE, startOfPictureData } from './jpeg.ts';

const FIRST_READ_BYTES = 32 * 1024;
const CHUNK_BYTES = 1024 * 1024;

/**
 * Whether a JPEG has the end of its picture, so that it was written whole. True for files of other kinds; false for one
 * that can't be read.
 */
export async function hasEndOfJpeg(path: string): Promise<boolean> {
  const hasEnd = await withCameraFile(
    path,
    async (file) => {
      const start = await file.inspect(startOfPictureData);
      if (start === null) return true;
      // The end is searched from behind, since only padding and further pictures follow it. Picture data never look
      // like it.
      for (let end = file.size; end > start; end -= CHUNK_BYTES) {
        const offset = Math.max(start, end - CHUNK_BYTES);
        const length = Math.min(end + 1, file.size) - offset;
        if ((await file.read({ offset, length }))?.includes(END_OF_IMAGE)) return true;
      }
      return false;
    },
    FIRST_READ_BYTES,
  );
  return hasEnd ?? false;
}
