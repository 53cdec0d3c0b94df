/*
 * Checks that storing corrections is all or nothing, against a small library in memory that
 * refuses one file.
 */
import { expect, it } from 'vitest';
import type { TimeOverride } from '../../../common/metadata/timeOverride.ts';
import { exampleWindow } from '../../state/testing/exampleWindow.ts';
import { storeCorrections } from './changeCorrections.ts';

it('leaves all as it was when some of the files cannot be changed', async () => {
  const correction = (filePath: string, overriddenCreationTime: string): TimeOverride => ({
    filePath,
    overriddenCreationTime,
    updatedAt: 1,
    source: 'manual',
  });
  // One file is already corrected, so undoing must bring back its old entry and not merely clear
  // it.
  const library = new Map([['7', correction('7', 'earlier')]]);
  exampleWindow({
    getTimeOverrides: (paths: string[]) =>
      Object.fromEntries([...library].filter(([filePath]) => paths.includes(filePath))),
    setTimeOverrides: (entries: TimeOverride[]) => {
      // Thrown before anything is set, so the refused call itself leaves no entries.
      if (entries.some(({ filePath }) => filePath === '1200')) throw new Error('disk full');
      for (const entry of entries) library.set(entry.filePath, entry);
    },
    clearTimeOverrides: (paths: string[]) => {
      for (const path of paths) library.delete(path);
    },
  });

  // The refused file comes late among the 1300. If they are written in portions, earlier ones are
  // already stored by then and have to be undone.
  const filePaths = Array.from({ length: 1300 }, (_, number) => String(number));
  const request = storeCorrections(filePaths, (filePath) => correction(filePath, 'now'));
  await expect(request).rejects.toThrow('disk full');
  expect([...library.values()]).toEqual([correction('7', 'earlier')]);
});
