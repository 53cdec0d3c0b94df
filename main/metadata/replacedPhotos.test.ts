/*
 * Checks what windows are told when another picture takes the place of a photo under the same
 * path. The first picture is scanned and given a LUT and a variant, then the second is put there
 * and read, and the last event of each kind must report them as missing.
 */
import { mkdirSync } from 'node:fs';
import { expect, it } from 'vitest';
import { addRoot } from '../folders/index.ts';
import { mark, read, refresh, take } from '../folders/testing/examplePhotos.ts';
import { at, openPage, sentEvents, withVolumes } from '../folders/testing/exampleVolumes.ts';
import { createEditVariant, saveFileLuts } from '../store/index.ts';

withVolumes();

it('tells windows that the LUT and the variants of a photo are not for the one that has replaced it', async () => {
  mkdirSync(at('photos'));
  const filePath = at('photos', '1.jpg');
  await take(filePath, 1);
  await addRoot(at('photos'));
  await refresh();
  mark(filePath);
  saveFileLuts({ [filePath]: 'lut' });
  createEditVariant(filePath, {});
  openPage('main');
  // The same path with a different number, which stands for another picture.
  await take(filePath, 11);
  await read(filePath);
  expect(sentEvents.findLast((event) => event.includes('file-luts:updated'))).toMatch(
    /missing.*1.jpg":"lut"/,
  );
  expect(sentEvents.findLast((event) => event.includes('edit-variants:updated'))).toMatch(/missing.*1.jpg"/);
});
