// Which engine opens a still, by the end of its path.

export const isNefPath = (filePath: string): boolean => /\.(nef|nrw)$/i.test(filePath);

/** The RAW files of other makers than Nikon. */
export const isLibrawRawPath = (filePath: string): boolean =>
  /\.(dng|arw|raf|rw2|orf|cr3|cr2|pef)$/i.test(filePath);

export const isDngPath = (filePath: string): boolean => /\.dng$/i.test(filePath);

export const isHeifPath = (filePath: string): boolean => /\.(hif|heif|heic)$/i.test(filePath);

export const isSupportedEditModeRawPath = (filePath: string): boolean =>
  isNefPath(filePath) || isLibrawRawPath(filePath);
