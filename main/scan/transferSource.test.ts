/*
 * Checks the reason that inspectTransferSource gives for files on the disk, from missing to ready,
 * under the rules of macOS and Windows. The tests share one temporary folder and run in order: the
 * first expects `a.jpg` to be missing, and later ones write it. Requested reads go on in the
 * background, so their effect is polled for.
 */
import { truncateSync, utimesSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { range } from 'es-toolkit';
import { afterEach, expect, it, vi } from 'vitest';
import { canMakeHoles } from '../../common/testing/platforms.ts';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { foldersAsVolumes, setVolumeSystem } from '../volumes/index.ts';
import { inspectTransferSource, requestCloudFileMaterialization } from './index.ts';

const folder = makeTemporaryFolder();
const file = path.join(folder, 'a.jpg');
/**
 * The platform comes last, so that it replaces the one given by foldersAsVolumes and the rules of
 * either system can be checked on any machine.
 */
const on = (platform: NodeJS.Platform) => setVolumeSystem({ ...foldersAsVolumes('/Volumes'), platform });
const reasonOf = async (filePath: string) => (await inspectTransferSource(filePath)).reason;

afterEach(() => on('linux'));

// One path goes through the reasons in the order in which they are tested, since the first that
// applies hides the later ones.
it('says what keeps a file from being copied', async () => {
  on('darwin');
  expect(await inspectTransferSource(file)).toEqual({ ready: false, stats: null, reason: 'missing' });
  expect(await reasonOf(folder)).toBe('not-file');
  writeFileSync(file, '');
  expect(await reasonOf(file)).toBe('empty');
  // As a cloud service lists a file whose content it keeps: with a size, but without room on the disk.
  truncateSync(file, 5000);
  // Without holes, the 5000 bytes would take up room on the disk, and the file would not look like
  // a placeholder.
  if (canMakeHoles) expect(await reasonOf(file)).toBe('dataless');
  writeFileSync(file, 'picture');
  expect(await inspectTransferSource(file)).toMatchObject({
    ready: true,
    stats: { size: 7 },
    reason: 'ready',
  });
  // Three bytes are enough not to count as empty, so that the check gets as far as the raw data.
  writeFileSync(path.join(folder, 'cut.nef'), 'II*');
  expect(await reasonOf(path.join(folder, 'cut.nef'))).toBe('incomplete-raw');
});

/** As a cloud service lists them: with a size, but without room on the disk. */
function putPlaceholders(...names: string[]): string[] {
  const files = names.map((name) => path.join(folder, name));
  for (const each of files) {
    // Emptied first: content from an earlier test would keep its room on the disk when the file is
    // made longer.
    writeFileSync(each, '');
    truncateSync(each, 5000);
  }
  return files;
}

it.skipIf(!canMakeHoles)(
  'trusts a file on Windows that fills its room, or was read as a whole, until it changes',
  async () => {
    on('win32');
    writeFileSync(file, 'picture');
    expect(await reasonOf(file)).toBe('ready');
    const [read = '', other = ''] = putPlaceholders('1', '2');
    // What is dataless on macOS is only unverified here: the missing room alone does not settle it
    // on Windows.
    expect(await reasonOf(read)).toBe('unverified');
    requestCloudFileMaterialization(read);
    await vi.waitFor(async () => expect(await reasonOf(read)).toBe('ready'));
    // Reading one file says nothing about another, even of the same size.
    expect(await reasonOf(other)).toBe('unverified');
    // Only the times change, not the content or the size. That is enough for the earlier read to
    // count no more.
    utimesSync(read, 1, 1);
    expect(await reasonOf(read)).toBe('unverified');
  },
);

it.skipIf(!canMakeHoles)(
  'takes no file for absent because its disk tells of none how much room it takes',
  async () => {
    on('darwin');
    const files = putPlaceholders('a.hif', 'b.hif');
    // Only the first file is requested, yet both become ready: a file that takes no room even
    // after it was read shows that this disk's numbers mean nothing.
    requestCloudFileMaterialization(files[0] ?? '');
    await vi.waitFor(async () => expect(await Promise.all(files.map(reasonOf))).toEqual(['ready', 'ready']));
  },
);

it.skipIf(!canMakeHoles)('reads no file whose turn comes after the import was given up', async () => {
  on('win32');
  const files = putPlaceholders(...range(20).map((number) => `${number}.hif`));
  const dialog = new AbortController();
  for (const each of files) requestCloudFileMaterialization(each, dialog.signal);
  dialog.abort();
  const [last = ''] = putPlaceholders('last.hif');
  // Requested without the signal. Once this file is ready, the earlier ones have had their time to
  // be read, had giving up no effect.
  requestCloudFileMaterialization(last);
  await vi.waitFor(async () => expect(await reasonOf(last)).toBe('ready'));
  const reasons = await Promise.all(files.map(reasonOf));
  // Not zero, because reads that were under way at the abort may still finish.
  expect(reasons.filter((reason) => reason === 'ready').length).toBeLessThan(4);
});
