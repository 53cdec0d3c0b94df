/*
 * Pins the hash to fixed digests for a fractional and a whole modification time, so a change to
 * the hashed text fails here.
 */
import { expect, it } from 'vitest';
import { computeFileHash } from './fileHash.ts';

// Thumbnails on disk carry these names.
it.each([
  [1714712345678.25, 'b8748993ffd3030ede058936a4fee5e6d73b1ebc3b741dd23d672dc0261870fd'],
  [1714712345678, 'dd149035a1caa642911aa88f6efaf4fbf1551d475a7dfe97b64e2e04b4763c9b'],
])('names the version of %f ms as it always did', (mtime, hash) => {
  expect(computeFileHash('/Photos/Übung/DSC_0001.NEF', 52_428_800, mtime)).toBe(hash);
});
