/*
 * Exports the stills of the library as one JSON document, ordered by capture time. The list of
 * files is taken from the store once, then their records are read in batches, corrected by what
 * the user has assigned, and reduced to a fixed set of members. Nothing is written before all
 * photos are collected, so a failure while reading leaves the target untouched.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { chunk } from 'es-toolkit';
import { parseCreationTimeToEpochMs } from '../../common/metadata/captureTime.ts';
import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import { writeWhole } from '../files/index.ts';
import {
  applyTimeOverridesToMetadataMap,
  getAllRatings,
  getMetadataBatch,
  getPersistedFiles,
  overlayAllGpxAssignmentsOnMetadataMap,
  parseStoredMetadata,
} from '../store/index.ts';

/**
 * Only these members leave the library, plus the rating. A name that FileMetadata doesn't have
 * fails to compile.
 */
const MEMBERS = [
  'fileName',
  'filePath',
  'creationTime',
  'cameraMake',
  'cameraModel',
  'lensModel',
  'focalLength',
  'focalLength35mm',
  'aperture',
  'exposureTime',
  'iso',
  'latitude',
  'longitude',
] as const satisfies readonly (keyof FileMetadata)[];

/** Writes when, where and how each photo of the library was taken, and answers their number. */
export async function writeQuilltag(target: string): Promise<number> {
  const photos = await collectPhotos();
  const exported = { version: 1, exportedAt: new Date().toISOString(), photos };
  await writeWhole(target, JSON.stringify(exported, null, 2), { mayReplace: true });
  return photos.length;
}

/** Records are read this many at a time, so that other work gets its turn. */
const CHUNK_SIZE = 500;

async function collectPhotos() {
  const ratings = getAllRatings();
  const stills = getPersistedFiles().filter(({ mediaType }) => mediaType === 'still');
  const photos = [];
  for (const batch of chunk(stills, CHUNK_SIZE)) {
    const filePaths = batch.map(({ filePath }) => filePath);
    for (const [filePath, metadata] of Object.entries(readRecords(filePaths))) {
      const takenAt = parseCreationTimeToEpochMs(metadata.creationTime);
      // Compared with null because 0 is a valid time, the start of 1970.
      if (takenAt === null) continue;
      // JSON leaves out undefined members, so null keeps the same keys in each photo.
      const fields = Object.fromEntries(MEMBERS.map((name) => [name, metadata[name] ?? null]));
      // The path comes after the fields, so the store's key wins over a path in the record, which
      // may be missing.
      photos.push({ takenAt, photo: { ...fields, filePath, rating: ratings[filePath] ?? 0 } });
    }
    // With 1200 stills, others get their turn after 500, 1000 and 1200.
    await nextTurn();
  }
  return photos.sort((a, b) => a.takenAt - b.takenAt).map(({ photo }) => photo);
}

/**
 * A record that can't be parsed becomes an empty one, so an override can still give it a time.
 * Overrides come after the GPX data and work on its result.
 */
function readRecords(filePaths: string[]): Record<string, FileMetadata> {
  const records = Object.entries(getMetadataBatch(filePaths)).map(
    ([filePath, text]) => [filePath, parseStoredMetadata(text) ?? {}] as const,
  );
  return applyTimeOverridesToMetadataMap(overlayAllGpxAssignmentsOnMetadataMap(Object.fromEntries(records)));
}
