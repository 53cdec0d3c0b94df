import { expect, it } from 'vitest';
import { connectPlugin } from '../main/controller/testing/examplePlugin.ts';
import { editorReady, storedEdit } from './support/editor.ts';
import { card, launchWithFolder, photoFolder, writePhoto } from './support/viewer.ts';

it('lets a console rate, open the editor and turn exposure', async () => {
  using folder = photoFolder();
  for (const name of ['a.jpg', 'b.jpg']) await writePhoto(folder.file(name));
  await using running = await launchWithFolder(folder.path);
  const { page } = running;
  using plugin = await connectPlugin(running.userData);
  const command = (name: string) => plugin.send({ type: 'command', command: name });
  const last = (member: string, value: string) =>
    plugin.received.findLast((message) => message[member] === value);

  await card(page, 'a.jpg').click();
  command('rate-3');
  await expect
    .poll(() => page.evaluate('[...__kivoFileStore.getState().fileRatings]'))
    .toEqual([[folder.file('a.jpg'), 3]]);

  command('open-edit');
  await editorReady(page, 'a.jpg');
  await expect.poll(() => last('type', 'mode-changed')?.mode).toBe('edit');
  for (let tick = 0; tick < 12; tick++) plugin.send({ type: 'knob-delta', key: 'exposure', delta: 1 });
  await expect.poll(() => last('key', 'exposure')).toMatchObject({ label: 'Exposure', formatted: '+1.20' });

  command('edit-next-image');
  await editorReady(page, 'b.jpg');
  await expect.poll(() => storedEdit(page, folder.file('a.jpg'))).toMatchObject({ exposure: 1.2 });
  await expect.poll(() => last('key', 'exposure')?.value).toBe(0);
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await expect.poll(() => last('type', 'mode-changed')?.mode).toBe('browse');

  command('open-edit');
  await expect.poll(() => last('type', 'mode-changed')?.mode).toBe('edit');
  await page.reload();
  await expect.poll(() => last('type', 'mode-changed')?.mode).toBe('browse');
});
