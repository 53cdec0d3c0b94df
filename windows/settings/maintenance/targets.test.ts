import { expect, it } from 'vitest';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type AcquisitionStatus, PathMap } from '../../state/index.ts';
import { missingItems, scrubbableClips } from './targets.ts';

const file = (filePath: string, codecType: string, isOffline = false): FileEntry => ({
  filePath,
  fileName: filePath,
  extension: '',
  fileSize: 1,
  mtime: 1,
  mediaType: 'movie',
  codecType,
  isOffline,
});
const record = (filePath: string, durationSeconds?: number): [string, FileMetadata] => [
  filePath,
  { filePath, fileName: filePath, codec: 'HEVC', resolution: '1x1', fileSize: 1, durationSeconds },
];
const lacking = (filePath: string, scrubSourcePath: string | null): [string, AcquisitionStatus] => [
  filePath,
  { thumbnailReady: false, scrubStatus: 'missing', scrubSourcePath },
];

const library = {
  files: [
    file('clip', 'MOV'),
    file('raw', 'N-RAW'),
    file('no length', 'MP4'),
    file('unread', 'MP4'),
    file('being read', 'MP4'),
    file('away', 'MP4', true),
  ],
  fileMetadataMap: PathMap.of([record('clip', 3), record('raw', 4), record('no length'), record('away', 5)]),
  thumbPathMap: PathMap.of([
    ['clip', '/cache/there.jpg'],
    ['unread', '/cache/lost.jpg'],
  ]),
  metadataStatusMap: PathMap.of([['being read', 'pending' as const]]),
  acquisitionStatusMap: PathMap.of([
    lacking('raw', 'proxy'),
    lacking('no length', 'no length'),
    lacking('away', 'away'),
  ]),
};

it('scrubs ordinary clips of known length that are within reach', () => {
  expect(scrubbableClips(library)).toEqual([{ filePath: 'clip', durationSeconds: 3 }]);
});

it('fetches again what is known to be missing, and neither on its way nor out of reach', () => {
  expect(missingItems(library, new Set(['there.jpg']))).toEqual({
    metadata: ['unread'],
    thumbnails: ['raw', 'no length', 'unread'],
    scrub: [{ filePath: 'proxy', ownerFilePath: 'raw', durationSeconds: 4 }],
  });
});
