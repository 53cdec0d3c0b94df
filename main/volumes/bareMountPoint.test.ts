/*
 * Checks how a Mac tells a folder left behind by an absent share from a real folder that happens
 * to be empty. A temporary folder stands for `/Volumes`, and a second one for the system's disk,
 * linked into the first.
 */
import { mkdirSync, realpathSync, symlinkSync } from 'node:fs';
import path from 'node:path';
import { expect, it } from 'vitest';
import { canMakeLinks } from '../../common/testing/platforms.ts';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { isBareMountPoint, setVolumeSystem } from './index.ts';
import { realSystem } from './system.ts';

const [volumesFolder, disk] = [realpathSync(makeTemporaryFolder()), makeTemporaryFolder()];
setVolumeSystem({ ...realSystem, platform: 'darwin', volumesFolder });
mkdirSync(path.join(volumesFolder, 'nas'));
const link = path.join(volumesFolder, 'Macintosh HD');
// Only Windows heeds `junction`; other systems ignore the type.
if (canMakeLinks) symlinkSync(disk, link, 'junction');
mkdirSync(path.join(disk, 'Pictures'));

type Case = [what: string, folderPath: string, isBare: boolean];
const byLink: Case = ['the same, by way of the volumes', path.join(link, 'Pictures'), false];

it.each<Case>([
  ['the folder that an absent share has left behind', path.join(volumesFolder, 'nas'), true],
  ['a folder that the user has emptied', path.join(disk, 'Pictures'), false],
  ...(canMakeLinks ? [byLink] : []),
])('on a Mac, %s is a bare mount point: %s', async (_what, folderPath, isBare) => {
  // A day ago, so both folders were changed after they became roots. Being empty therefore makes
  // neither bare, and the result hangs on whether the folder is mounted.
  const addedAt = Date.now() - 86_400_000;
  const root = { id: 1, folderPath, addedAt, lastScannedAt: null, sortOrder: 0, volumeUUID: null };
  expect(await isBareMountPoint(root)).toBe(isBare);
});
