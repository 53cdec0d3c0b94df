/*
 * Checks how a record is completed with lens data, and the answers given when that isn't possible
 * or needed. The failures need no real picture; the rest works on sample files of cameras and is
 * skipped without them.
 */
import { existsSync } from 'node:fs';
import path from 'node:path';
import { describe, expect, it } from 'vitest';
import { sampleMedia } from '../../common/testing/sampleMedia.ts';
import { getCachedEntryReadOnly, parseStoredMetadata, setCachedEntry } from '../store/index.ts';
import { loadSingleMetadata } from './loadSingleMetadata.ts';
import { refreshEmbeddedLensCorrectionMetadata } from './refreshLensCorrection.ts';
import { withLibrary } from './testing/exampleLibrary.ts';

withLibrary();

// An empty path is refused at once, while a path with no file behind it fails for want of
// metadata.
it.each([
  ['', 'invalid_file_path'],
  ['/nowhere/a.nef', 'metadata_unavailable'],
])('fails for "%s"', async (filePath, error) => {
  const failed = { status: 'failed', metadata: null, error };
  expect(await refreshEmbeddedLensCorrectionMetadata(filePath)).toEqual(failed);
});

const samples = sampleMedia();
describe.skipIf(!existsSync(samples))('files of cameras (skipped without ../shared/media)', () => {
  it('completes the record of an earlier version once, and keeps the rest of it', async () => {
    const filePath = path.join(samples, 'raw/panasonic-lx3.rw2');
    await loadSingleMetadata(filePath);
    const entry = getCachedEntryReadOnly(filePath);
    // Takes the coefficients out, so that they can only come back from the file.
    const { embeddedDistortionCoefficients, ...record } = parseStoredMetadata(entry?.metadata) ?? {};
    if (!entry || !embeddedDistortionCoefficients) throw new Error('The sample has no coefficients');
    // The old probe version makes the record count as incomplete. The lens name is made up:
    // finding it again shows that the rest of the record was kept, not read anew.
    const earlier = { ...record, embeddedLensCorrectionProbeVersion: 1, lensModel: 'known' };
    setCachedEntry({ ...entry, metadata: JSON.stringify(earlier) });

    const answers = await Promise.all([filePath, filePath].map(refreshEmbeddedLensCorrectionMetadata));
    expect(answers[0]).toMatchObject({
      status: 'coefficients',
      metadata: { embeddedDistortionCoefficients, lensModel: 'known' },
    });
    // The same object, not just an equal one: both calls were started together and shared a single
    // run.
    expect(answers[1]).toBe(answers[0]);
    expect(parseStoredMetadata(getCachedEntryReadOnly(filePath)?.metadata)).toMatchObject({
      embeddedDistortionCoefficients,
    });
  });

  // One isn't a RAW file and the other is a DNG. Both still get their metadata in the answer.
  it.each(['jpeg/nikon-d90.jpg', 'raw/leica-q2.dng'])('has nothing to look for in %s', async (name) => {
    const { status, metadata } = await refreshEmbeddedLensCorrectionMetadata(path.join(samples, name));
    expect(status).toBe('unsupported');
    expect(metadata).not.toBeNull();
  });
});
