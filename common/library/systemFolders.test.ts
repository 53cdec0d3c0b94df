import { expect, it } from 'vitest';
import { isKeptByPrograms } from './systemFolders.ts';

it.each([
  ['/', '/System/Volumes/Data/Users/ann/a.jpg', true],
  ['/', '/Volumes/EOS_DIGITAL', false],
  ['/System/Volumes/Data/Photos', '/System/Volumes/Data/Photos/2024', false],
  ['/Users/ann', '/Users/ann/Library/Caches', true],
  [
    '/Users/ann/Library/Application Support/Tethering',
    '/Users/ann/Library/Application Support/Tethering/a',
    false,
  ],
  // The way to the user's own files, and these. In iCloud Drive, some programs have folders of their own.
  ['/Users/ann', '/Users/ann/Library', false],
  ['/Users/ann', '/Users/ann/Library/Mobile Documents', false],
  ['/Users/ann', '/Users/ann/Library/Mobile Documents/iCloud~com~example/Documents/a.jpg', false],
  ['/Users/ann', '/Users/ann/Library/Mobile Documents/com~apple~CloudDocs/a.jpg', false],
  ['/Users/ann', '/Users/ann/Library/CloudStorage/Dropbox', false],
  ['/Users/ann', '/Users/ann/Pictures/Library/Caches', false],
  ['/Users/ann', '/Users/ann/Library.old', false],
  ['C:\\Users\\Ann', 'C:\\Users\\Ann\\AppData', true],
  ['C:\\', 'c:\\users\\Ann\\appdata\\Local\\Chat\\a.jpg', true],
  ['C:\\Users\\Ann\\AppData\\Roaming\\Tethering', 'C:\\Users\\Ann\\AppData\\Roaming\\Tethering\\a', false],
  ['C:\\Users\\Ann', 'C:\\Users\\Ann\\Pictures\\AppData', false],
])('a scan of %s passes over %s: %s', (root, folder, isPassedOver) => {
  expect(isKeptByPrograms(folder, root)).toBe(isPassedOver);
});
