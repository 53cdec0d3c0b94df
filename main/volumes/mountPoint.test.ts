/*
 * Checks how mount points are derived and exchanged by the text of a path alone. The platform is
 * passed in, so the cases don't depend on the system that runs them.
 */
import { expect, it } from 'vitest';
import { getMountPoint, remountedPath } from './mountPoint.ts';

// `/VolumesOld` begins like `/Volumes`, but without the separator after it.
it.each([
  ['darwin', '/Volumes/Card/DCIM/100', '/Volumes/Card'],
  ['darwin', '/Volumes/Card', '/Volumes/Card'],
  ['darwin', '/VolumesOld/Card', '/'],
  ['darwin', '/Users/a/Pictures', '/'],
  ['win32', 'd:\\Photos', 'd:\\'],
  ['win32', '\\\\nas\\media\\2024', '\\\\nas\\media\\'],
  ['win32', '\\\\nas\\media', '\\\\nas\\media\\'],
  ['win32', '//nas/media/2024', '\\\\nas\\media\\'],
  ['win32', 'Photos\\2024', 'Photos\\2024'],
] as const)('on %s, %s is mounted at %s', (platform, folderPath, mountPoint) => {
  expect(getMountPoint(folderPath, platform)).toBe(mountPoint);
});

// The old mount point is cut off by its length. `\\nas\media` is one character shorter than its
// mount point, which leaves an empty rest and thus `Z:\`.
it.each([
  ['darwin', '/Volumes/Card/DCIM', '/Volumes/Card 1', '/Volumes/Card 1/DCIM'],
  ['darwin', '/Volumes/Card', '/Volumes/Card 1', '/Volumes/Card 1'],
  ['darwin', '/Users/a', '/Volumes/Old Mac', '/Volumes/Old Mac/Users/a'],
  ['win32', 'D:\\Photos', 'E:\\', 'E:\\Photos'],
  ['win32', 'D:\\', 'E:\\', 'E:\\'],
  ['win32', 'D:/Photos', 'E:\\', 'E:\\Photos'],
  ['win32', '\\\\nas\\media\\2024', 'Z:\\', 'Z:\\2024'],
  ['win32', '\\\\nas\\media', 'Z:\\', 'Z:\\'],
] as const)('on %s, %s moves with its volume to %s', (platform, folderPath, mountPoint, moved) => {
  expect(remountedPath(folderPath, mountPoint, platform)).toBe(moved);
});
