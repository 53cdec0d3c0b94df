/*
 * Checks the folder tree from file paths to counts: which folders appear, in what order, and how
 * many files each one holds, is reachable or passes the filters. It also covers the names that the
 * rows derive from a path.
 */
import { expect, it } from 'vitest';
import { nameOf } from '../../../common/base/paths.ts';
import { exampleFile } from '../../state/testing/exampleWindow.ts';
import { countFiles, type Folder, folderTree } from './folderTree.ts';
import { parentPath } from './RootFolderRow.tsx';

/**
 * Reduces a tree to nested arrays of path and total. A folder without subfolders has just these
 * two, which keeps the expected trees short.
 */
const drawn = (folders: readonly Folder[]): unknown =>
  folders.map(({ path, total, subfolders }) => [
    path,
    total,
    ...(subfolders.length > 0 ? [drawn(subfolders)] : []),
  ]);

// A file counts in each folder above it up to its root. Siblings are sorted with capitals first.
// In the third case /r/in is a root itself, so its file is missing from /r, and /rr/3.mov belongs
// to no root despite the similar start. An empty root stays in the list with 0.
it.each([
  {
    roots: ['/r'],
    files: ['/r/0.nef', '/r/x/y/1.nef', '/r/x/2.nef'],
    tree: [['/r', 3, [['/r/x', 2, [['/r/x/y', 1]]]]]],
  },
  {
    roots: ['/r'],
    files: ['/r/a b/1.nef', '/r/a/1.nef', '/r/C/1.nef', '/r/B/1.nef'],
    tree: [
      [
        '/r',
        4,
        [
          ['/r/B', 1],
          ['/r/C', 1],
          ['/r/a', 1],
          ['/r/a b', 1],
        ],
      ],
    ],
  },
  {
    roots: ['/r', '/empty', '/r/in'],
    files: ['/r/in/deep/1.mov', '/r/2.mov', '/rr/3.mov'],
    tree: [
      ['/r', 1],
      ['/empty', 0],
      ['/r/in', 1, [['/r/in/deep', 1]]],
    ],
  },
  { roots: ['D:\\'], files: ['D:\\0.nef', 'D:\\DCIM\\1.nef'], tree: [['D:\\', 2, [['D:\\DCIM', 1]]]] },
])('lists the folders of $files', ({ roots, files, tree }) => {
  // The same counts serve as total and filtered, because only totals are compared here.
  const counts = countFiles(files.map((filePath) => exampleFile(filePath)));
  expect(drawn(folderTree(roots, counts, counts))).toEqual(tree);
});

it('counts in every folder how many files pass the filters and can be reached', () => {
  const files = [
    exampleFile('/r/x/1.nef', { isOffline: true }),
    exampleFile('/r/x/2.nef'),
    exampleFile('/r/y/3.nef', { isOffline: true }),
  ];
  // Only /r/x/2.nef passes the filter, and it is also the only file online. Hence /r/y has a total
  // of 1 but 0 for both others.
  const [root] = folderTree(['/r'], countFiles(files), countFiles(files.slice(1, 2)));
  expect(root).toMatchObject({
    ...{ total: 3, filtered: 1, online: 1 },
    subfolders: [
      { total: 2, filtered: 1, online: 1 },
      { total: 1, filtered: 0, online: 0 },
    ],
  });
});

// A drive root ends in a separator, so its last part is empty: it goes by its whole path, and what
// is left for the parent is "D:".
it.each([
  ['/Volumes/CARD/DCIM/100NIKON', '100NIKON', 'CARD/DCIM'],
  ['C:\\Clips', 'Clips', 'C:'],
  ['/Clips', 'Clips', ''],
  ['D:\\', 'D:\\', 'D:'],
])('%s goes by its own name and by where it lies', (path, name, parent) => {
  expect([nameOf(path), parentPath(path)]).toEqual([name, parent]);
});
