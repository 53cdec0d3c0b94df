/*
 * Turns the directories of the stills into the flat list of folders that a phone shows.
 * `countByDirectory` tallies the stills and gathers their roots, and `buildRemoteFolders` takes
 * that tally, builds a tree under each root and flattens it with parents before their children. A
 * folder's count includes its subfolders.
 */
import { hasPathPrefix } from '../../../common/base/paths.ts';
import { REMOTE_ALL_FOLDERS, type RemoteFolderEntry } from '../../../common/remote/library.ts';
import { compareNaturally, type Still } from './stills.ts';

type Filed = Pick<Still, 'filePath' | 'name' | 'folderPath'>;

interface Folder {
  path: string;
  count: number;
  children: Map<string, Folder>;
}

/**
 * The whole library, then each root followed by its tree. Roots that are not registered, but still have files, come
 * last.
 */
export function buildRemoteFolders(
  { counts, named, total }: ReturnType<typeof countByDirectory>,
  registered: readonly string[],
  labels: Readonly<Record<string, string>>,
): RemoteFolderEntry[] {
  const others = [...named].sort((a, b) => compareNaturally(folderName(a), folderName(b)));
  // The set keeps the first place of a path, so registered roots stay in their own order and a
  // root found both ways is listed once.
  const roots = [...new Set([...registered, ...others])].flatMap((path): RemoteFolderEntry[] => {
    const tree = treeOf(path, counts);
    const label = labels[path]?.trim() || null;
    const secondaryName = label ? folderName(path) : parentFolderName(path);
    const root = { ...entryOf(tree, label ?? folderName(path)), label, secondaryName };
    return [{ ...root, kind: 'root' }, ...entriesBelow(tree, 1)];
  });
  // The total is counted from the stills, since adding up the roots would count a still twice when
  // one root lies inside another.
  const all = entryOf({ path: REMOTE_ALL_FOLDERS, count: total, children: new Map() }, 'ALL');
  return [{ ...all, kind: 'all' }, ...roots];
}

/** Each directory ends with its separator. `named` are the roots. */
export function countByDirectory(stills: readonly Filed[]) {
  const counts = new Map<string, number>();
  const named = new Set<string>();
  for (const { filePath, name, folderPath } of stills) {
    // This needs a path that ends in the name: '/photos/a/b/abc.jpg' leaves '/photos/a/b/'.
    const directory = filePath.slice(0, -name.length);
    const count = counts.get(directory) ?? 0;
    counts.set(directory, count + 1);
    named.add(folderPath);
  }
  return { counts, named, total: stills.length };
}

function treeOf(root: string, counts: ReadonlyMap<string, number>): Folder {
  const tree: Folder = { path: root, count: 0, children: new Map() };
  for (const [directory, count] of counts) {
    if (!hasPathPrefix(directory, root)) continue;
    let folder = tree;
    folder.count += count;
    // The index counts from the end of the root, so the root's length is added back. For '/photos'
    // and '/photos/a/b/', "a" is at 1, and 7 + 1 + 1 characters give '/photos/a'. A root such as
    // 'D:\' that ends with a separator works too.
    for (const { 0: name, index } of directory.slice(root.length).matchAll(/[^/\\]+/g)) {
      const path = directory.slice(0, root.length + index + name.length);
      const child = folder.children.get(name) ?? { path, count: 0, children: new Map() };
      folder.children.set(name, child);
      folder = child;
      folder.count += count;
    }
  }
  return tree;
}

function entriesBelow(parent: Folder, depth: number): RemoteFolderEntry[] {
  return [...parent.children]
    .sort(([a], [b]) => compareNaturally(a, b))
    .flatMap(([name, folder]) => [
      { ...entryOf(folder, name), parentPath: parent.path, depth },
      ...entriesBelow(folder, depth + 1),
    ]);
}

function entryOf({ path, count, children }: Folder, name: string): RemoteFolderEntry {
  const place = { parentPath: null, depth: 0, hasChildren: children.size > 0 };
  return { path, name, label: null, secondaryName: null, ...place, count, kind: 'subdir' };
}

const piecesOf = (path: string) => path.split(/[/\\]/).filter(Boolean);
const folderName = (path: string) => piecesOf(path).at(-1) ?? path;
/**
 * Up to two folders above: '/x/y/z' gives 'x/y'. '/old' has none above it and gives itself.
 */
const parentFolderName = (path: string) => piecesOf(path).slice(-3, -1).join('/') || path;
