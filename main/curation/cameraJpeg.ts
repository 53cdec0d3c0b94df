import { findExif, findValue, inspectFile, textOf } from '../containers/index.ts';

const MODEL = 0x0110;
const SOFTWARE = 0x0131;
const CHANGED = 0x0132;
const TAKEN = 0x9003;
const MAKER_NOTE = 0x927c;
const HEAD_BYTES = 32 * 1024;

/**
 * Whether a JPEG is the camera's own picture of the shot in a RAW file, and not another photo of that name, or what a
 * program has made of the RAW file. In doubt it is not, as it may be finished work.
 */
export async function isCameraJpegOf(jpegPath: string, rawPath: string): Promise<boolean> {
  const [jpeg, raw] = await Promise.all([jpegPath, rawPath].map(readOrigin));
  if (!jpeg?.taken || jpeg.taken !== raw?.taken || jpeg.model !== raw.model) return false;
  // Programs leave out the maker's notes, or give their name or the time at which they saved the picture.
  return (
    jpeg.hasMakerNote &&
    (!jpeg.changed || jpeg.changed === jpeg.taken) &&
    (!jpeg.software || jpeg.software === raw.software || isFirmware(jpeg.software, jpeg.model))
  );
}

/**
 * Whether a text is only a version, with the camera's name at most. The RAW file's own need not be the same: some cameras
 * write "Ver.01.00" there and "Ver.1.00" in the JPEG, others nothing, and converters their name.
 */
function isFirmware(software: string, model: string | null): boolean {
  const names = `digital camera ${model}`.toLowerCase().split(' ');
  const rest = software
    .toLowerCase()
    .split(' ')
    .filter((word) => !names.includes(word));
  return /^(v|ver|version)?[. ]*\d[\d.]*$/.test(rest.join(' '));
}

const readOrigin = (filePath: string) =>
  inspectFile(
    filePath,
    (bytes) => {
      const exif = findExif(bytes);
      if (!exif) return null;
      const { image, photo } = exif;
      return {
        model: textOf(image, MODEL),
        software: textOf(image, SOFTWARE),
        changed: textOf(image, CHANGED),
        // Older RAW files have the time in their first directory.
        taken: (photo && textOf(photo, TAKEN)) || textOf(image, TAKEN),
        hasMakerNote: photo !== null && findValue(photo, MAKER_NOTE) !== null,
      };
    },
    HEAD_BYTES,
  );
