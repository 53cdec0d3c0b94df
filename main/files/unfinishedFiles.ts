// A new file lies under a hidden name until it is whole. The library remembers in which folders this run has written such
// files, so that what a killed application or a pulled disk left there is removed at a later start.
import { readdir } from 'node:fs/promises';
import path from 'node:path';
import { listOf, stringField } from '../../common/base/record.ts';
import { readJsonSetting, setSetting } from '../store/index.ts';
import { exists } from './fileStatus.ts';
import { discard } from './putInPlace.ts';
import { newPartialPath, partialPrefix } from './writeWhole.ts';

const SETTING = 'export-partial-files';
/** Folders that never come back would otherwise add up. */
const MOST_FOLDERS = 200;
const prefixes = listOf(stringField());

/** Paths, each the beginning of the hidden names of one run in one folder. */
const readPrefixes = () => prefixes.parse(readJsonSetting(SETTING)) ?? [];

const beingWritten = new Set<string>();

/** A failure is only logged, so that writing to another disk goes on when the library's disk is full. */
function storePrefixes(paths: readonly string[]): void {
  try {
    setSetting(SETTING, JSON.stringify(paths.slice(-MOST_FOLDERS)));
  } catch (error) {
    console.warn('[files] the list of unfinished files could not be stored:', error);
  }
}

/** Gives `write` a hidden name beside the target, where its file may lie until it is put into place. */
export async function withPartialFile<Result>(
  target: string,
  write: (partialPath: string) => Promise<Result>,
): Promise<Result> {
  const known = readPrefixes();
  // Stored once for each folder: doing so for each file would slow down the import of a card with thousands of them.
  if (!known.includes(partialPrefix(target))) storePrefixes([...known, partialPrefix(target)]);
  const partialPath = newPartialPath(target);
  beingWritten.add(partialPath);
  try {
    return await write(partialPath);
  } finally {
    beingWritten.delete(partialPath);
  }
}

/** Removes the unfinished files of earlier runs, as far as their disks are there. */
export async function removeUnfinishedFiles(): Promise<void> {
  for (const prefix of readPrefixes()) {
    const isClean = await removeAllWith(prefix);
    // The entry of this run stays, since it may write there at any moment.
    if (isClean && prefix !== partialPrefix(prefix))
      storePrefixes(readPrefixes().filter((each) => each !== prefix));
  }
}

/** Answers false where something is left, or the folder is away and may come back with its disk. */
async function removeAllWith(prefix: string): Promise<boolean> {
  const [folder, beginning] = [path.dirname(prefix), path.basename(prefix)];
  const names = await readdir(folder).catch(() => null);
  const left =
    names?.filter((name) => name.startsWith(beginning)).map((name) => path.join(folder, name)) ?? [];
  for (const filePath of left) if (!beingWritten.has(filePath)) await discard(filePath);
  return names !== null && !(await Promise.all(left.map(exists))).includes(true);
}
