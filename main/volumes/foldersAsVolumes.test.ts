/*
 * Follows a memory card through removal, replacement and return, with plain folders standing for
 * volumes. Moving a folder out of `Volumes` ejects the card, and moving it back under another name
 * mounts it elsewhere. Each step relies on the moves before it.
 */
import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, it } from 'vitest';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import {
  foldersAsVolumes,
  readDirectoryDeviceId,
  readVolumes,
  remountedPath,
  setVolumeSystem,
} from './index.ts';

const folder = makeTemporaryFolder();

function makeCard(cardPath: string, identity: string): void {
  mkdirSync(path.join(cardPath, 'DCIM'), { recursive: true });
  writeFileSync(path.join(cardPath, '.volume-uuid'), identity);
}

it('lets a card be swapped for another and come back under another name', async () => {
  const volumesFolder = path.join(folder, 'Volumes');
  const mountPoint = path.join(volumesFolder, 'Card');
  const root = path.join(mountPoint, 'DCIM');
  const drawer = path.join(folder, 'drawer');
  setVolumeSystem(foldersAsVolumes(volumesFolder));

  makeCard(mountPoint, 'AAAA-1');
  // Kept for comparison: the other card at this path must differ from it, and the first must match
  // it again at its new path.
  const device = readDirectoryDeviceId(root);
  expect((await readVolumes()).getVolumeUUID(root)).toBe('AAAA-1');

  renameSync(mountPoint, drawer);
  expect(readDirectoryDeviceId(root)).toBeNull();
  expect((await readVolumes()).findMountPointByUUID('AAAA-1')).toBeNull();

  makeCard(mountPoint, 'BBBB-2');
  expect((await readVolumes()).getVolumeUUID(root)).toBe('BBBB-2');
  expect(readDirectoryDeviceId(root)).not.toBe(device);

  renameSync(drawer, `${mountPoint} 1`);
  // An empty string stands in for a missing card, so that the next check fails instead of the call
  // being given null.
  const found = (await readVolumes()).findMountPointByUUID('AAAA-1') ?? '';
  expect(remountedPath(root, found)).toBe(path.join(`${mountPoint} 1`, 'DCIM'));
  expect(readDirectoryDeviceId(found)).toBe(device);
});
