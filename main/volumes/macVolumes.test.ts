/*
 * Checks how the volumes of a Mac are identified and found again, with a temporary folder in place
 * of `/Volumes` and a table of texts in place of what `diskutil` prints. The folders and the
 * replaced system have to be ready before `readVolumes` takes its one look; the cases then
 * question that same result.
 */
import { mkdirSync, symlinkSync } from 'node:fs';
import path from 'node:path';
import { beforeAll, expect, it } from 'vitest';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { readVolumes } from './readVolumes.ts';
import { realSystem, setVolumeSystem } from './system.ts';
import type { Volumes } from './volumes.ts';

const volumesFolder = makeTemporaryFolder();
const at = (name: string) => path.join(volumesFolder, name);

/**
 * Keyed by the path that the tool is asked about. For the system disk that is the data volume, so
 * the identity under `/` must not turn up in a result.
 */
const printed: Record<string, string> = {
  '/': `
   Device Identifier:         disk3s1s1
   Volume Name:               Macintosh HD
   Mount Point:               /
   Volume UUID:               5A5A5A5A-0000-0000-0000-000000000015
   Disk / Partition UUID:     5A5A5A5A-0000-0000-0000-000000000015
   APFS Snapshot:             Yes
   APFS Snapshot UUID:        5A5A5A5A-0000-0000-0000-000000000015`,
  '/System/Volumes/Data': `
   Device Identifier:         disk3s5
   Volume Name:               Data
   Mount Point:               /System/Volumes/Data
   Volume UUID:               0F0F0F0F-1111-2222-3333-444444444444
   Disk / Partition UUID:     0F0F0F0F-1111-2222-3333-444444444444`,
  [at('EOS_DIGITAL')]: `
   Volume Name:               EOS_DIGITAL
   File System Personality:   MS-DOS FAT32
   Volume UUID:               83BC7A1E-5D2F-3B0C-9A51-0C2D5E7F1A11
   Disk / Partition UUID:     11111111-0000-0000-0000-000000000000
   Partition Offset:          4194304 Bytes (8192 512-Byte-Device-Blocks)`,
  [at('Unnamed')]: `
   Volume UUID:
   Disk / Partition UUID:     7D1B2C3A-22AA-4C5D-8E9F-ABCDEFABCDEF`,
  [at('Archive')]: 'Volume UUID: AAAA-1',
  [at('Archive copy')]: 'Volume UUID: AAAA-1',
  [at('バックアップ'.normalize('NFD'))]: 'Volume UUID: BBBB-2',
};

let volumes: Volumes;
beforeAll(async () => {
  // `nas` gets a folder but no text, so it is listed as a volume while the tool fails for it.
  const mounted = Object.keys(printed).filter((mountPoint) => mountPoint.startsWith(volumesFolder));
  for (const mountPoint of [...mounted, at('nas')]) mkdirSync(mountPoint, { recursive: true });
  // `readdir` reports a link as a link and not as a directory, which keeps this one out of the
  // mount points.
  symlinkSync('/', at('Macintosh HD'));
  setVolumeSystem({
    ...realSystem,
    platform: 'darwin',
    volumesFolder,
    // The rejection becomes an empty description, and thus the identity null.
    async run(_tool, [, mountPoint = '']) {
      const description = printed[mountPoint];
      if (description === undefined) throw new Error(`Could not find disk: ${mountPoint}`);
      return description;
    },
  });
  volumes = await readVolumes();
});

// `Unnamed` has an empty `Volume UUID:` line. The match can't run on into the next line, so the
// identity of the partition is taken.
it.each([
  ['a card', at('EOS_DIGITAL/DCIM'), '83BC7A1E-5D2F-3B0C-9A51-0C2D5E7F1A11'],
  ['a volume with a partition identity only', at('Unnamed'), '7D1B2C3A-22AA-4C5D-8E9F-ABCDEFABCDEF'],
  [
    'the system disk, whatever snapshot it starts from',
    '/Users/a/Pictures',
    '0F0F0F0F-1111-2222-3333-444444444444',
  ],
  ['a name written with composed letters', at('バックアップ/2024'), 'BBBB-2'],
  ['a share that the tool does not know', at('nas/2024'), null],
  ['a card that is not there', at('NIKON/DCIM'), null],
])('identifies %s', (_what, folderPath, identity) => {
  expect(volumes.getVolumeUUID(folderPath)).toBe(identity);
});

// `AAAA-1` fits both `Archive` and `Archive copy`, and two finds count as none. The data volume's
// identity is found once, at `/`, which is answered with null too.
it.each([
  ['a card, whatever the letter case', '83bc7a1e-5d2f-3b0c-9a51-0c2d5e7f1a11', at('EOS_DIGITAL')],
  ['no volume that is not mounted', 'CCCC-3', null],
  ['neither of two clones', 'AAAA-1', null],
  ['no other mount point for the system disk', '0F0F0F0F-1111-2222-3333-444444444444', null],
])('finds %s', (_what, identity, mountPoint) => {
  expect(volumes.findMountPointByUUID(identity)).toBe(mountPoint);
});
