import { findExif, inspectFile, textOf } from '../containers/index.ts';

const TAKEN = 0x9003;
const FRACTION = 0x9291;

/** Reads when a photo was taken, as its camera has written it. Null when the file doesn't tell. */
export const readCaptureTime = (filePath: string) =>
  inspectFile(filePath, (bytes) => {
    const photo = findExif(bytes)?.photo;
    const taken = photo && textOf(photo, TAKEN);
    return taken ? { taken, fraction: textOf(photo, FRACTION) ?? '' } : null;
  });
