/** The values of a file that lists are sorted, filtered and labelled by; null where nothing is known. */
export interface FileIndexEntry {
  filePath: string;
  /** As recorded in the file. */
  creationTime: string | null;
  /** The user's correction of it. */
  overriddenCreationTime: string | null;
  cameraMake: string | null;
  cameraModel: string | null;
  lensModel: string | null;
  focalLength: string | null;
  aperture: string | null;
  exposureTime: string | null;
  iso: string | null;
  resolution: string | null;
  fps: string | null;
  codec: string | null;
  profile: string | null;
  encoder: string | null;
  colorPrimaries: string | null;
  colorTransfer: string | null;
  durationSeconds: number | null;
  burstGroupId: number | null;
  fileNumber: number | null;
  shutterCount: number | null;
  /** `AfPoint` as JSON. */
  afPoint: string | null;
  /** EXIF orientation of the source, 1 to 8. */
  orientation: number | null;
  /** 1 when the thumbnail's pixels are already upright. */
  preRotated: 0 | 1 | null;
  thumbPath: string | null;
  thumbReady: 0 | 1;
  metadataReady: 0 | 1;
}

/** In the order in which the library keeps them. */
export const FILE_INDEX_COLUMNS = [
  'filePath',
  'creationTime',
  'overriddenCreationTime',
  'cameraMake',
  'cameraModel',
  'lensModel',
  'focalLength',
  'aperture',
  'exposureTime',
  'iso',
  'resolution',
  'fps',
  'codec',
  'profile',
  'encoder',
  'colorPrimaries',
  'colorTransfer',
  'durationSeconds',
  'burstGroupId',
  'fileNumber',
  'shutterCount',
  'afPoint',
  'orientation',
  'preRotated',
  'thumbPath',
  'thumbReady',
  'metadataReady',
] as const satisfies readonly (keyof FileIndexEntry)[];
