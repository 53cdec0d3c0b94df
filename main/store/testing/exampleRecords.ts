/*
 * Builds complete records from a path and fixed values, so that a test names just the fields it is
 * about. Two of the types are taken from the parameters of the store's own functions, so a changed
 * signature shows up here when types are checked.
 */
import path from 'node:path';
import type { setCachedEntry } from '../files/cacheWrites.ts';
import type { setGpxAssignments } from '../files/gpxAssignments.ts';
import type { ListedFile } from '../files/listing.ts';

// For tests: records of a file that matter only where a test says so.

export function listed(filePath: string, given: Partial<ListedFile> = {}): ListedFile {
  // Only name and extension follow the path: `/x/b.jpg` gets `.jpg`, yet stays `NEF` in `/photos`
  // unless `given`, spread last, overrides it.
  return {
    filePath,
    hash: 'a'.repeat(64),
    fileName: path.basename(filePath),
    fileSize: 1,
    mtime: 1,
    extension: path.extname(filePath),
    codecType: 'NEF',
    folderPath: '/photos',
    mediaType: 'still',
    ...given,
  };
}

type Seen = Parameters<typeof setCachedEntry>[0];

export function seen(filePath: string, given: Partial<Seen> = {}): Seen {
  return { filePath, hash: 'a'.repeat(64), fileSize: 1, mtime: 1, thumbPath: null, metadata: null, ...given };
}

export function positioned(filePath: string): Parameters<typeof setGpxAssignments>[0][number] {
  const position = { latitude: 43.3, longitude: 5.2, gpsTime: null, captureTime: '2024-05-03 09:15:02' };
  return { filePath, sourcePath: '/walk.gpx', ...position, deltaMs: 0, method: 'nearest' };
}
