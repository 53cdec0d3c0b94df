// Which engine opens a still, by the end of its path.
import { extensionOf, STILL_RAW_EXTENSIONS } from '../library/mediaKinds.ts';

export const isNefPath = (filePath: string): boolean => /\.(nef|nrw)$/i.test(filePath);

/** The RAW files of other makers than Nikon. */
export const isLibrawRawPath = (filePath: string): boolean =>
  isSupportedEditModeRawPath(filePath) && !isNefPath(filePath);

export const isDngPath = (filePath: string): boolean => /\.dng$/i.test(filePath);

export const isHeifPath = (filePath: string): boolean => /\.(hif|heif|heic)$/i.test(filePath);

export const isSupportedEditModeRawPath = (filePath: string): boolean =>
  STILL_RAW_EXTENSIONS.includes(extensionOf(filePath));
