import { statSync, truncateSync, utimesSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { range } from 'es-toolkit';
import { afterEach, expect, it, vi } from 'vitest';
import { canMakeHoles } from '../../common/testing/platforms.ts';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { foldersAsVolumes, setVolumeSystem } from '../volumes/index.ts';
import {
  inspectTransferSource,
  isTransferSourceMaterialized,
  requestCloudFileMaterialization,
} from './index.ts';

const folder = makeTemporaryFolder();
const file = path.join(folder, 'a.jpg');
const on = (platform: NodeJS.Platform) => setVolumeSystem({ ...foldersAsVolumes('/Volumes'), platform });
const reasonOf = async (filePath: string) => (await inspectTransferSource(filePath)).reason;

afterEach(() => on('linux'));

it('says what keeps a file from being copied', async () => {
  on('darwin');
  expect(await inspectTransferSource(file)).toEqual({ ready: false, stats: null, reason: 'missing' });
  expect(await reasonOf(folder)).toBe('not-file');
  writeFileSync(file, '');
  expect(await reasonOf(file)).toBe('empty');
  // As a cloud service lists a file whose content it keeps: with a size, but without room on the disk.
  truncateSync(file, 5000);
  if (canMakeHoles) expect(await reasonOf(file)).toBe('dataless');
  writeFileSync(file, 'picture');
  expect(await inspectTransferSource(file)).toMatchObject({
    ready: true,
    stats: { size: 7 },
    reason: 'ready',
  });
  writeFileSync(path.join(folder, 'cut.nef'), 'II*');
  expect(await reasonOf(path.join(folder, 'cut.nef'))).toBe('incomplete-raw');
});

it('trusts a file on Windows once it was read as a whole, and until it changes', async () => {
  on('win32');
  const files = ['1', '2', '3'].map((name) => path.join(folder, name));
  for (const each of files) {
    writeFileSync(each, 'picture');
    expect(await reasonOf(each)).toBe('unverified');
    requestCloudFileMaterialization(each);
  }
  await vi.waitFor(() =>
    expect(files.map((each) => isTransferSourceMaterialized(each, statSync(each)))).toEqual([
      true,
      true,
      true,
    ]),
  );
  expect(await reasonOf(file)).toBe('unverified');
  utimesSync(files[0] ?? '', 1, 1);
  expect(await reasonOf(files[0] ?? '')).toBe('unverified');
});

it.skipIf(!canMakeHoles)(
  'takes no file for absent because its disk tells of none how much room it takes',
  async () => {
    on('darwin');
    const files = ['a', 'b'].map((name) => path.join(folder, `${name}.hif`));
    for (const each of files) {
      writeFileSync(each, '');
      truncateSync(each, 5000);
    }
    requestCloudFileMaterialization(files[0] ?? '');
    await vi.waitFor(async () => expect(await Promise.all(files.map(reasonOf))).toEqual(['ready', 'ready']));
  },
);

it('reads no file on Windows whose turn comes after the import was given up', async () => {
  on('win32');
  const files = range(20).map((number) => path.join(folder, `${number}.hif`));
  for (const each of files) writeFileSync(each, Buffer.alloc(100_000));
  const dialog = new AbortController();
  for (const each of files) requestCloudFileMaterialization(each, dialog.signal);
  dialog.abort();
  const last = path.join(folder, 'a.jpg');
  writeFileSync(last, 'new version');
  requestCloudFileMaterialization(last);
  await vi.waitFor(async () => expect(await reasonOf(last)).toBe('ready'));
  const reasons = await Promise.all(files.map(reasonOf));
  expect(reasons.filter((reason) => reason === 'ready').length).toBeLessThan(4);
});
