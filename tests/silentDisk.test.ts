import { execFileSync } from 'node:child_process';
import { mkdirSync, rmSync } from 'node:fs';
import { expect, it } from 'vitest';
import { isWindows } from '../common/testing/platforms.ts';
import { launchApplication } from './support/launchApplication.ts';
import { launchWithFolder, openViewer, photoFolder, writePhoto } from './support/viewer.ts';

/** More than a process has threads for file work by default. */
const COUNT = 20;

it.skipIf(isWindows)('opens a photo, and quits, while those of a share never answer', async () => {
  using folder = photoFolder();
  const photos = Array.from({ length: COUNT }, (_, index) => folder.file(`share/${index}.jpg`));
  for (const name of ['share', 'local']) mkdirSync(folder.file(name));
  for (const file of [...photos, folder.file('local/here.jpg')]) await writePhoto(file);
  const running = await launchWithFolder(folder.file('local'));
  const { page } = running;
  await running.answerDialogs([folder.file('share')]);
  await page.getByRole('button', { name: 'Add Folder' }).click();
  const countThumbnails = () => page.evaluate('[...__kivoFileStore.getState().thumbPathMap].length');
  await expect.poll(countThumbnails).toBe(COUNT + 1);

  // Whoever opens a pipe waits until somebody writes into it.
  for (const file of photos) rmSync(file);
  execFileSync('mkfifo', photos);
  await page.evaluate(`void ${JSON.stringify(photos)}.map((file) => vexaAPI.preparePreview(file))`);
  await openViewer(page, 'here.jpg');

  const start = performance.now();
  await running.quit();
  expect(performance.now() - start).toBeLessThan(20_000);
});

it.skipIf(isWindows)('quits while something is written to a share that never answers', async () => {
  using folder = photoFolder();
  const pipe = folder.file('pipe');
  execFileSync('mkfifo', [pipe]);
  const running = await launchApplication();
  // Whoever writes into a pipe waits until somebody reads it.
  await running.app.evaluate((_, file) => {
    void process.getBuiltinModule('node:fs/promises').writeFile(file, 'a photo');
  }, pipe);

  const start = performance.now();
  await running.quit();
  expect(performance.now() - start).toBeLessThan(20_000);
});
