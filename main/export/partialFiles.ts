// An export lies under a hidden name until it is whole. The library remembers these names, so that what a killed
// application left in the user's folders is removed at the next start.
import { rm } from 'node:fs/promises';
import { listOf, stringField } from '../../common/base/record.ts';
import { newPartialPath, writeWhole } from '../files/index.ts';
import { readJsonSetting, setSetting } from '../store/index.ts';

const SETTING = 'export-partial-files';
const partialPaths = listOf(stringField());

const readPartialPaths = () => partialPaths.parse(readJsonSetting(SETTING)) ?? [];

/** An export to another disk goes on when the library's is full. */
function changePartialPaths(change: (paths: readonly string[]) => string[]): void {
  try {
    setSetting(SETTING, JSON.stringify(change(readPartialPaths())));
  } catch (error) {
    console.warn('[export] the list of unfinished files could not be stored:', error);
  }
}

const forget = (partialPath: string) =>
  changePartialPaths((paths) => paths.filter((each) => each !== partialPath));

export async function writeExportFile(target: string, data: Uint8Array, mayReplace: boolean): Promise<void> {
  const partialPath = newPartialPath(target);
  changePartialPaths((paths) => [...paths, partialPath]);
  try {
    await writeWhole(target, data, { mayReplace, partialPath });
  } finally {
    forget(partialPath);
  }
}

/** To be called before the first export. */
export async function removeUnfinishedExports(): Promise<void> {
  for (const partialPath of readPartialPaths()) {
    await rm(partialPath, { force: true }).catch((error) =>
      console.warn(`[export] could not remove ${partialPath}:`, error),
    );
    forget(partialPath);
  }
}
