import { once } from 'node:events';
import { createServer } from 'node:http';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { canFetch, isWindows } from '../../../common/testing/platforms.ts';
import { checkForAppUpdate } from './checkForAppUpdate.ts';
import { notifyAppUpdateIfNeeded, registerAppUpdateIPC } from './index.ts';
import { isOfficialDownloadUrl } from './releaseSites.ts';

const { sites, settings, operations, shown, opened, published } = vi.hoisted(() => ({
  sites: { website: 'https://maker.example/Kivoma/', macDownloads: 'https://drive.example/folders/mac' },
  settings: new Map<string, string>(),
  operations: new Map<string, (...given: unknown[]) => unknown>(),
  shown: [] as { message: string }[],
  opened: [] as string[],
  published: { version: '3.2.0', answer: { response: 1, checkboxChecked: false } },
}));

vi.mock('electron', () => ({
  app: { getVersion: () => '3.1.0' },
  net: { fetch: async () => Response.json({ version: published.version }) },
  shell: { openExternal: async (address: string) => void opened.push(address) },
  dialog: {
    showMessageBox: async (box: { message: string }) => {
      shown.push(box);
      return published.answer;
    },
  },
}));
vi.mock(import('./releaseSites.ts'), async (original) => ({ ...(await original()), releaseSites: sites }));
vi.mock('../../../bridge/main/index.ts', () => ({
  handle: (name: string, answer: () => void) => operations.set(name, answer),
}));
vi.mock('../../store/index.ts', () => ({
  getSetting: (key: string) => settings.get(key) ?? null,
  setSetting: (key: string, value: string) => settings.set(key, value),
}));

describe('the check', () => {
  const check = (fetch: () => Promise<Response>, currentVersion = '3.9.2', known = sites) =>
    checkForAppUpdate({ currentVersion, platform: 'win32', sites: known, fetch });
  const page = 'https://maker.example/Kivoma/download.html#windows';

  it.each([
    [{ version: '3.10.0' }, { latestVersion: '3.10.0', updateAvailable: true, downloadUrl: page }],
    [
      { version: '3.9.2', platform: 'win32' },
      { updateAvailable: false, downloadUrl: page },
    ],
    [{ version: '3.9.1' }, { updateAvailable: false }],
    [
      { version: '4.0.0', downloadUrl: 'https://maker.example/Kivoma/4.html' },
      { downloadUrl: 'https://maker.example/Kivoma/4.html' },
    ],
    [{ version: '4.0.0', downloadUrl: 'http://maker.example/Kivoma/4.html' }, { downloadUrl: page }],
    [{ version: '3.10' }, { error: 'Invalid update manifest', latestVersion: null, updateAvailable: false }],
    [['3.10.0'], { error: 'Invalid update manifest' }],
    [null, { error: 'Invalid update manifest' }],
    [{ version: '4.0.0', platform: 'darwin' }, { error: 'Update manifest platform mismatch' }],
    [{ version: '4.0.0', platform: null }, { error: 'Update manifest platform mismatch' }],
  ])('reads %j', async (manifest, status) => {
    expect(await check(async () => Response.json(manifest))).toMatchObject(status);
  });

  it('tells why it found nothing', async () => {
    expect(await check(async () => new Response(null, { status: 404 }))).toMatchObject({ error: 'HTTP 404' });
    expect(await check(async () => new Response('<html>'))).toMatchObject({
      error: expect.stringContaining('JSON'),
    });
    const fetch = vi.fn();
    expect(await check(fetch, '3.9.2', { website: '', macDownloads: '' })).toEqual({
      currentVersion: '3.9.2',
      latestVersion: null,
      downloadUrl: null,
      updateAvailable: false,
      error: 'This build has no address to ask for updates',
    });
    expect(fetch).not.toHaveBeenCalled();
  });

  it.runIf(canFetch)('ends when a server sends half an answer and then nothing', async () => {
    const server = createServer((_request, response) => response.write('{"version":')).listen(0, '127.0.0.1');
    await once(server, 'listening');
    const address = server.address();
    const port = typeof address === 'object' ? address?.port : undefined;
    const { timeout } = AbortSignal;
    const limit = vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => timeout.call(AbortSignal, 50));

    const status = await checkForAppUpdate({
      currentVersion: '3.9.2',
      platform: 'linux',
      sites,
      fetch: (_address, options) => fetch(`http://127.0.0.1:${port}`, options),
    });
    expect(status).toMatchObject({ updateAvailable: false, error: expect.stringContaining('timeout') });
    expect(limit).toHaveBeenCalledWith(5000);
    limit.mockRestore();
    server.closeAllConnections();
    server.close();
  });
});

it.each([
  ['https://maker.example/Kivoma/download.html#windows', true],
  ['https://maker.example/Kivoma/../other', false],
  ['https://maker.example/Kivoma', false],
  ['https://maker.example.evil.example/Kivoma/', false],
  ['https://user@maker.example/Kivoma/', false],
  ['http://maker.example/Kivoma/', false],
  ['https://drive.example/folders/mac?usp=sharing', true],
  ['https://drive.example/folders/mac/other', false],
  ['https://drive.example/Kivoma/', false],
  ['/Kivoma/', false],
  [null, false],
])('takes %j for a download page of the maker: %s', (address, isOfficial) => {
  expect(isOfficialDownloadUrl(address, sites)).toBe(isOfficial);
  expect(isOfficialDownloadUrl(address, { website: '', macDownloads: '' })).toBe(false);
});

describe('the notice', () => {
  const ask = (name: string, ...sent: unknown[]) => operations.get(name)?.({}, ...sent);
  registerAppUpdateIPC();
  beforeEach(() => {
    settings.clear();
    shown.length = opened.length = 0;
    published.version = '3.2.0';
    published.answer = { response: 1, checkboxChecked: false };
  });

  it('leads to the download page', async () => {
    published.answer = { response: 0, checkboxChecked: false };
    await notifyAppUpdateIfNeeded();
    expect(shown).toMatchObject([{ message: 'Kivo Mediascope v3.2.0 を利用できます。' }]);
    expect(opened).toEqual([`https://maker.example/Kivoma/download.html${isWindows ? '#windows' : ''}`]);
  });

  it('stays away once the user has turned it off, until it is turned on again', async () => {
    published.answer = { response: 1, checkboxChecked: true };
    await notifyAppUpdateIfNeeded();
    expect(ask('appUpdateNotificationsEnabled')).toBe(false);
    published.version = '3.3.0';
    await notifyAppUpdateIfNeeded();
    expect(shown).toHaveLength(1);

    ask('appUpdateSetNotificationsEnabled', 'yes');
    expect(ask('appUpdateNotificationsEnabled')).toBe(false);
    ask('appUpdateSetNotificationsEnabled', true);
    expect(ask('appUpdateNotificationsEnabled')).toBe(true);
    await notifyAppUpdateIfNeeded();
    expect(shown).toHaveLength(2);
  });

  it('leaves out a version that the user skipped', async () => {
    ask('appUpdateSkipVersion', '3.2');
    expect(ask('appUpdateNotificationsEnabled')).toBe(true);
    ask('appUpdateSkipVersion', '3.2.0');
    await notifyAppUpdateIfNeeded();
    expect(shown).toEqual([]);
  });
});
