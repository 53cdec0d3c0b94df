/*
 * Checks the export with photos that exist only as records in the store: which of them are
 * written, in which order and with which values. Both tests also look at the folder afterwards,
 * since neither a successful nor a failed export may leave a second file beside the target.
 */
import { mkdirSync, readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { expect, it } from 'vitest';
import { setCachedEntry, setRating, setTimeOverrides, upsertPersistedFile } from '../store/index.ts';
import { writeQuilltag } from './quilltag.ts';
import { withLibrary } from './testing/exampleLibrary.ts';

const fileAt = withLibrary();

/**
 * Fills two places, because the export takes its list of files from one and their metadata from
 * the other.
 */
function addFile(name: string, creationTime: string | null, mediaType: 'still' | 'movie' = 'still'): string {
  const filePath = `/photos/${name}`;
  const file = { filePath, hash: 'a'.repeat(64), fileSize: 1, mtime: 1 };
  upsertPersistedFile({
    ...file,
    fileName: name,
    extension: path.extname(name),
    codecType: 'JPEG',
    folderPath: '/photos',
    mediaType,
  });
  setCachedEntry({
    ...file,
    thumbPath: null,
    metadata: JSON.stringify({ fileName: name, creationTime, iso: '100' }),
  });
  return filePath;
}

it('writes the stills that have a time, the earliest first', async () => {
  const late = addFile('late.jpg', '2020-01-01 00:00:00');
  addFile('early.jpg', '2024-05-03 09:15:02');
  addFile('timeless.jpg', null);
  addFile('clip.mov', '2024-05-03 09:15:02', 'movie');
  // The stored time of 2020 would put this photo first. It comes last only if the override is
  // applied before sorting.
  setTimeOverrides([{ filePath: late, overriddenCreationTime: '2024-05-03 10:00:00', source: 'manual' }]);
  setRating(late, 4);

  const target = fileAt('export.quilltag');
  // Two of four: one still has no time, and the clip is a movie.
  expect(await writeQuilltag(target)).toBe(2);
  expect(JSON.parse(readFileSync(target, 'utf8'))).toMatchObject({
    version: 1,
    photos: [
      { fileName: 'early.jpg', iso: '100', rating: 0, lensModel: null },
      { fileName: 'late.jpg', creationTime: '2024-05-03 10:00:00', rating: 4, filePath: late },
    ],
  });
  expect(readdirSync(fileAt(''))).toEqual(['export.quilltag']);
});

it('fails, and leaves nothing behind, when the file cannot be written', async () => {
  const target = fileAt('export.quilltag');
  // A folder with something in it can't be replaced by a file, so the write has to fail. The one
  // name expected below is this folder.
  mkdirSync(path.join(target, 'inside'), { recursive: true });
  await expect(writeQuilltag(target)).rejects.toThrow();
  expect(readdirSync(fileAt(''))).toEqual(['export.quilltag']);
});
