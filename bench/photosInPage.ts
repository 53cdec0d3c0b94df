// Photographs at the head of a library of 100,000 files, for what is measured in the main window's page.
import { linkSync, mkdirSync } from 'node:fs';
import path from 'node:path';
import { range } from 'es-toolkit';
import { addPersistedFolder, closeLibrary, openLibrary } from '../main/store/index.ts';
import { makeLibrary } from './library.ts';

/**
 * Answers the user-data folder. The photographs lie inside it, so that they are removed with it. They are links to a few
 * files: `makeFiles` makes these in the folder that it is given, and answers which of them each photograph is.
 */
export async function libraryWith(
  count: number,
  extension: string,
  makeFiles: (folder: string) => Promise<(number: number) => string>,
): Promise<string> {
  const userData = makeLibrary(100_000);
  const photos = path.join(userData, 'photos');
  mkdirSync(photos);
  const fileOf = await makeFiles(userData);
  for (const number of range(count))
    linkSync(fileOf(number), path.join(photos, `A_${String(number).padStart(4, '0')}${extension}`));
  openLibrary();
  addPersistedFolder(photos);
  closeLibrary();
  return userData;
}

/** The beginning of a script for the page. It waits until the photographs are listed. */
export const findingPhotos = (count: number) => `
  const frame = () => new Promise(requestAnimationFrame);
  const wait = (ms) => new Promise((resolve) => setTimeout(resolve, ms));
  const store = () => __kivoFileStore.getState();
  const photos = () => store().files.filter(({ fileName }) => fileName.startsWith('A_'));
  const press = (key) => document.body.dispatchEvent(new KeyboardEvent('keydown', { key, code: key, bubbles: true }));
  const shownName = () => store().stillPreviewPath.split(/[/\\\\]/).at(-1);
  const median = (times) => times.sort((one, other) => one - other)[Math.floor(times.length / 2)] / 1000;
  while (!document.querySelector('main') || photos().length < ${count}) await wait(200);`;
