// A new file lies under a hidden name until it is whole. The library remembers these names, so that what a killed
// application or a pulled disk left in the user's folders is removed at a later start.
import path from 'node:path';
import { listOf, stringField } from '../../common/base/record.ts';
import { readJsonSetting, setSetting } from '../store/index.ts';
import { exists } from './fileStatus.ts';
import { discard } from './putInPlace.ts';
import { newPartialPath } from './writeWhole.ts';

const SETTING = 'export-partial-files';
const partialPaths = listOf(stringField());

const readPartialPaths = () => partialPaths.parse(readJsonSetting(SETTING)) ?? [];

/** Writing to another disk goes on when the library's is full. */
function changePartialPaths(change: (paths: readonly string[]) => string[]): void {
  try {
    setSetting(SETTING, JSON.stringify(change(readPartialPaths())));
  } catch (error) {
    console.warn('[files] the list of unfinished files could not be stored:', error);
  }
}

/** Gives `write` a hidden name beside the target, where its file may lie until it is put into place. */
export async function withPartialFile<Result>(
  target: string,
  write: (partialPath: string) => Promise<Result>,
): Promise<Result> {
  const partialPath = newPartialPath(target);
  changePartialPaths((paths) => [...paths, partialPath]);
  try {
    return await write(partialPath);
  } finally {
    await forgetIfGone(partialPath);
  }
}

/** Where the folder is missing, the file may come back with its disk. */
async function forgetIfGone(partialPath: string): Promise<void> {
  const isGone = (await exists(path.dirname(partialPath))) && !(await exists(partialPath));
  if (isGone) changePartialPaths((paths) => paths.filter((each) => each !== partialPath));
}

/** Removes what earlier runs have left, as far as its disks are there. */
export async function removeUnfinishedFiles(): Promise<void> {
  for (const partialPath of readPartialPaths()) {
    await discard(partialPath);
    await forgetIfGone(partialPath);
  }
}
