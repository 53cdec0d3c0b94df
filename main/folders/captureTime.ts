import { type Directory, findExif, inspectFile, numberOf, textOf } from '../containers/index.ts';

const TAKEN = 0x9003;
const FRACTION = 0x9291;
const EXPOSURE_TIME = 0x829a;

export interface Shot {
  /** As the library writes times, to the second. */
  taken: string;
  /**
   * The digits after the second, six at most, as the library stores them. Null when the camera writes none, or only
   * zeros, as many do.
   */
  fraction: string | null;
  /** In seconds. */
  exposureTime: number | null;
}

/**
 * Reads when a photo was taken, as its camera has written it. Null when the file doesn't tell. One that is only in the cloud
 * is fetched for it.
 */
export const readShot = (filePath: string): Promise<Shot | null> =>
  inspectFile(filePath, (bytes) => shotIn(findExif(bytes)?.photo));

function shotIn(photo: Directory | null | undefined): Shot | null {
  const [, day, clock] =
    /^(\d{4}:\d\d:\d\d) (\d\d:\d\d:\d\d)/.exec((photo && textOf(photo, TAKEN)) ?? '') ?? [];
  if (!photo || !day || !clock || !Number.parseInt(day, 10)) return null;
  const seconds = numberOf(photo, EXPOSURE_TIME);
  return {
    taken: `${day.replaceAll(':', '-')} ${clock}`,
    fraction: /^\d*[1-9]\d*/.exec(textOf(photo, FRACTION) ?? '')?.[0].slice(0, 6) ?? null,
    exposureTime: Number.isFinite(seconds) ? seconds : null,
  };
}
