import path from 'node:path';

/** The kinds of file that the library knows, as they are named to a page. Pages can't show the raw ones. */
const MEDIA_TYPES: Record<string, string> = {
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.png': 'image/png',
  '.tif': 'image/tiff',
  '.tiff': 'image/tiff',
  '.heif': 'image/heif',
  '.heic': 'image/heic',
  '.hif': 'image/heif',

  '.nef': 'image/x-nikon-nef',
  '.nrw': 'image/x-nikon-nrw',
  '.arw': 'image/x-sony-arw',
  '.dng': 'image/x-adobe-dng',
  '.raf': 'image/x-fuji-raf',
  '.cr2': 'image/x-canon-cr2',
  '.cr3': 'image/x-canon-cr3',
  '.orf': 'image/x-olympus-orf',
  '.rw2': 'image/x-panasonic-rw2',
  '.pef': 'image/x-pentax-pef',

  '.mp4': 'video/mp4',
  '.mov': 'video/quicktime',
  '.nev': 'application/octet-stream',
  '.r3d': 'application/octet-stream',
  '.crm': 'application/octet-stream',
};

export const mediaTypeOf = (filePath: string): string | undefined =>
  MEDIA_TYPES[path.extname(filePath).toLowerCase()];
