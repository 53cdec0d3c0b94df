import { spawn } from 'node:child_process';
import { hash } from 'node:crypto';
import { once } from 'node:events';
import { globSync, readFileSync } from 'node:fs';
import { mapValues, omit } from 'es-toolkit';
import { expect, it } from 'vitest';
import { contract } from '../bridge/contract/index.ts';
import { standInService } from '../main/lightroom/testing/standInService.ts';
import { type Launched, launchApplication } from './support/launchApplication.ts';
import { project, shellArguments, shellProgram } from './support/shell.ts';
import { card, launchWithFolder, photoFolder, writePhoto } from './support/viewer.ts';

const PHOTOS = { 'a.jpg': 'red', 'b.jpg': 'green', 'c.jpg': 'blue' };

async function signIn(
  { app, page, userData }: Launched,
  service: Awaited<ReturnType<typeof standInService>>,
) {
  await app.evaluate(({ BrowserWindow, shell }, channel) => {
    const addresses: string[] = [];
    shell.openExternal = async (address) => void addresses.push(address);
    Object.assign(globalThis, { addresses });
    BrowserWindow.getAllWindows()[0]?.webContents.send(channel);
  }, contract.onOpenSettings.channel);
  const block = page.getByRole('region', { name: 'Lightroom' });
  await block.getByRole('switch').click();
  await block.getByLabel('Adobe API Key (Client ID)').fill(service.apiKey);
  const connect = block.getByRole('button', { name: 'Connect to Lightroom' });
  await connect.click();
  await block.getByRole('button', { name: 'Cancel' }).click();
  await connect.click();

  const opened = () => app.evaluate(() => Reflect.get(globalThis, 'addresses'));
  await expect.poll(opened).toHaveLength(2);
  const [, address] = await opened();
  const args = [...shellArguments, project, `--user-data-dir=${userData}`, service.agree(address)];
  await once(spawn(shellProgram, args, { stdio: 'ignore' }), 'exit');
  await block.getByRole('button', { name: 'Disconnect' }).waitFor();
  await page.keyboard.press('Escape');
}

async function sendAll({ page }: Launched) {
  await card(page, 'a.jpg').click();
  await card(page, 'c.jpg').click({ modifiers: ['Shift'] });
  await card(page, 'c.jpg').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Send to Lightroom' }).click();
  await page.getByText('Send 3 file(s) to Lightroom?').waitFor();
  await page.getByRole('button', { name: 'Send to Lightroom' }).click();
}

// macOS hands the callback over in another way than by a second launch.
it.skipIf(process.platform === 'darwin')(
  'finishes at the next start an upload that a quit broke off, and says what it gave up',
  async () => {
    using service = await standInService();
    using folder = photoFolder();
    using userData = photoFolder();
    for (const [name, background] of Object.entries(PHOTOS))
      await writePhoto(folder.file(name), { background });
    const launch = { userData: userData.path, env: { KIVOMA_LIGHTROOM_SERVICE: service.address } };
    service.mishaps.master = [undefined, 'stall'];
    {
      await using first = await launchWithFolder(folder.path, launch);
      await signIn(first, service);
      await sendAll(first);
      await first.page.getByText('Lr 2/3').waitFor();
      await expect.poll(() => service.mishaps.master).toEqual([]);
    }
    {
      service.mishaps.asset = [403];
      await using second = await launchApplication(launch);
      await second.page.getByText('1 file(s) sent to Lightroom.').waitFor();
      await second.page.getByText('1 file(s) failed Lightroom API 403').waitFor();
      await second.page.keyboard.press('Escape');
      const hashes = mapValues(PHOTOS, (_, name) => hash('sha256', readFileSync(folder.file(name))));
      expect(service.masters()).toEqual(omit(hashes, ['c.jpg']));
      await expect.poll(() => second.page.evaluate('vexaAPI.lightroomGetPendingQueue()')).toEqual([]);
      await sendAll(second);
      await second.page.getByText('1 file(s) sent to Lightroom. (2 duplicate(s) skipped)').waitFor();
      expect(service.masters()).toEqual(hashes);
    }
    const stored = globSync(['cache/cache.db*', '**/*.log'], { cwd: userData.path });
    expect(stored).not.toEqual([]);
    for (const name of stored)
      expect(readFileSync(userData.file(name), 'latin1')).not.toMatch(/secret-|the-code/);
  },
);
