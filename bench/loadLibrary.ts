/*
 * Times in the page how long the list of 100,000 files takes to arrive. The script first waits
 * until the window is usable, then counts the names in each delivery and throws on another total,
 * so that an incomplete load can't pass as a fast one.
 */
import { inPage } from './application.ts';
import type { Figures } from './figure.ts';
import { makeLibrary } from './library.ts';
import { usableAt } from './startWithLibrary.ts';

const load = `(async () => {
  // The window's own load would end this one.
  await ${usableAt};
  const start = performance.now();
  let files = 0;
  await vexaAPI.loadPersistedManifest(({ columns }) => {
    files += columns.fileName.length;
  });
  if (files !== 100000) throw new Error(files + ' files arrived');
  return (performance.now() - start) / 1000;
})()`;

export const figures = {
  loadLibrary: {
    name: 'Load 100,000 files into a window',
    atMost: 1.2,
    measure: async () => ({ value: await inPage<number>(load, makeLibrary(100_000)) }),
  },
} satisfies Figures;
