import type { FileEntry } from './mediaFile.ts';

type MediaKind = Pick<FileEntry, 'codecType' | 'mediaType'>;

export const RAW_EXTENSIONS = ['.nev', '.r3d', '.crm'];
export const STILL_RAW_EXTENSIONS = [
  '.nef',
  '.nrw',
  '.arw',
  '.dng',
  '.raf',
  '.cr3',
  '.cr2',
  '.orf',
  '.rw2',
  '.pef',
];

const clip = (codecType: string): MediaKind => ({ codecType, mediaType: 'movie' });
const still = (codecType: string): MediaKind => ({ codecType, mediaType: 'still' });

const KINDS = new Map<string, MediaKind>([
  ['.nev', clip('NRAW')],
  ['.r3d', clip('R3D')],
  ['.crm', clip('CRM')],
  ['.mp4', clip('MP4')],
  ['.mov', clip('MOV')],
  ...STILL_RAW_EXTENSIONS.map((extension) => [extension, still(extension.slice(1).toUpperCase())] as const),
  ['.jpg', still('JPEG')],
  ['.jpeg', still('JPEG')],
  ['.tif', still('TIFF')],
  ['.tiff', still('TIFF')],
  ['.png', still('PNG')],
  ['.heif', still('HEIF')],
  ['.heic', still('HEIF')],
  ['.hif', still('HEIF')],
]);

/** What the library calls files with this extension, in lower case with its dot. Undefined for all that it doesn't take. */
export function mediaKindOf(extension: string): MediaKind | undefined {
  return KINDS.get(extension);
}

/** By its name alone. */
export const isClip = (fileName: string) => mediaKindOf(extensionOf(fileName))?.mediaType === 'movie';

/** Whether a clip can be played, and have a scrub strip, as it is. For a RAW clip, a playable file stands in. */
export function isOrdinaryClip({ codecType }: Pick<MediaKind, 'codecType'>): boolean {
  return codecType === 'MP4' || codecType === 'MOV';
}

const KIND_NAMES = new Map([
  ['NRAW', 'N-RAW'],
  ['CRM', 'C-RAW'],
]);

/** What people call a kind of file. */
export function kindName(codecType: string): string {
  return KIND_NAMES.get(codecType) ?? codecType;
}

/** In lower case, with its dot. */
export function extensionOf(fileName: string): string {
  const dot = fileName.lastIndexOf('.');
  return dot > 0 ? fileName.slice(dot).toLowerCase() : '';
}
