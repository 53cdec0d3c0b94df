import { beforeEach, expect, it } from 'vitest';
import { library } from '../connection.ts';
import { openLibrary } from '../open.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import { computeSyncKey } from './syncKey.ts';

withTemporaryUserData();
beforeEach(openLibrary);

it.each([
  ['/Volumes/CARD/DCIM/100NIKON/DSC_1.NEF', '/Volumes/CARD/DCIM/100NIKON', 'DCIM/100NIKON/DSC_1.NEF'],
  ['/Users/a/Photos/2024/x.jpg', '/Users/a/Photos', 'a/Photos/2024/x.jpg'],
  ['/Users/a/Photos 2/x.jpg', '/Users/a/Photos', 'a/Photos/x.jpg'],
  ['/Photos/2024/x.jpg', '/Photos', 'Photos/2024/x.jpg'],
  ['D:\\Photos\\x.jpg', 'D:\\Photos', 'D:\\Photos/x.jpg'],
  ['/Photos/x.jpg', null, 'x.jpg'],
])('knows %s under %s as %s', (filePath, root, key) => {
  expect(computeSyncKey(filePath, root)).toBe(key);
});

it('takes the root that the file is listed under', () => {
  library().exec(`
    INSERT INTO files (filePath, hash, fileName, fileSize, mtime, extension, codecType, folderPath)
    VALUES ('/Users/a/Photos/2024/x.jpg', '', 'x.jpg', 1, 1, 'jpg', 'JPEG', '/Users/a/Photos')`);
  expect(computeSyncKey('/Users/a/Photos/2024/x.jpg')).toBe('a/Photos/2024/x.jpg');
  expect(computeSyncKey('/Users/a/Photos/2024/y.jpg')).toBe('y.jpg');
});
