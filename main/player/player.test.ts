import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { addPage } from '../../bridge/main/index.ts';
import { sampleMedia } from '../../common/testing/sampleMedia.ts';
import { readPlayerArguments } from '../../helpers/videoPlayer/messages.ts';
import { readStillMetadata } from '../metadata/index.ts';
import { openLibrary, setSetting } from '../store/index.ts';
import { withTemporaryUserData } from '../store/testing/temporaryLibrary.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { isVideoPlayerActive, type PlayerHost, registerVideoPlayerIPC, stopVideoServer } from './index.ts';
import { handleFrameExifInjection } from './playerStills.ts';

type Answer = (sender: null, ...sent: unknown[]) => unknown;
const { answers } = vi.hoisted(() => ({ answers: new Map<string, Answer>() }));
vi.mock('../../bridge/main/index.ts', async (original) => ({
  ...(await original<object>()),
  handle: (name: string, answer: Answer) => answers.set(name, answer),
}));
const ask = async (name: string, ...sent: unknown[]) => answers.get(name)?.(null, ...sent);

/** Reports its command line and every command as a key, each in two pieces and among lines that mean nothing. */
const ECHO = `
  const say = (key) => {
    const line = JSON.stringify({ event: 'key', key }) + '\\n';
    process.stdout.write('no JSON\\n\\n{"debug":true,"event":"closed"}\\n' + line.slice(0, 9));
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 10);
    process.stdout.write(line.slice(9));
  };
  say(JSON.stringify(process.argv));
  require('readline').createInterface(process.stdin).on('line', (line) => {
    if (JSON.parse(line).cmd !== 'close') return say(line);
    process.stdout.write('{"event":"closed"}\\n', () => process.exit());
  });`;

let pushed: unknown[][] = [];
addPage({ id: 1, kind: 'main', isDestroyed: () => false, send: (...sent) => void pushed.push(sent) });
const pushedOn = (name: string) => pushed.filter(([channel]) => channel === `video-player-${name}`);
const echoed = () => pushedOn('key').map(([, key]) => JSON.parse(String(key)));
const monitorLog = () => readFileSync(path.join(userDataFolder(), 'process-monitor.log'), 'utf8');

function register(script: string, host: Partial<PlayerHost> = {}): void {
  registerVideoPlayerIPC({
    ownProgram: () => ({ bin: process.execPath, args: ['-e', script, '--'] }),
    previewFrame: () => undefined,
    showMainWindow() {},
    ...host,
  });
}

withTemporaryUserData();
beforeEach(() => {
  openLibrary();
  pushed = [];
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterEach(async () => {
  if (!isVideoPlayerActive()) return;
  pushed = [];
  stopVideoServer();
  await expect.poll(monitorLog).toMatch(/launch-request.*spawn.*stop-request.*exit/s);
  expect(pushedOn('closed')).toHaveLength(1);
});

it('starts one player, with the proxy of a RAW clip, and tells it of further clips and LUTs', async () => {
  const raw = path.join(userDataFolder(), "Bob's 100%.NEV");
  const proxy = raw.replace('.NEV', '.mp4');
  const frame = { x: -1920, y: 40, w: 800, h: 600 };
  setSetting('lutFolders', '["/a","/b c"]');
  register(ECHO, { previewFrame: () => frame });
  expect(await ask('openNativeVideoPlayer', raw, 'NRAW')).toMatchObject({
    error: expect.stringContaining('proxy'),
  });

  writeFileSync(proxy, '');
  expect(await ask('openNativeVideoPlayer', raw, 'NRAW', '/a/l.cube')).toEqual({ success: true });
  await ask('openNativeVideoPlayer', '/line\nbreak.mov', 'MOV', null);
  await ask('videoPlayerSetLut');
  await expect.poll(echoed).toHaveLength(3);
  const [args, ...commands] = echoed();
  const start = { file: proxy, originalPath: raw, lutPath: '/a/l.cube', lutFolders: ['/a', '/b c'], frame };
  expect(readPlayerArguments(args)).toEqual(start);
  expect(commands).toEqual([
    { cmd: 'change-file', file: '/line\nbreak.mov', originalPath: '/line\nbreak.mov' },
    { cmd: 'lut' },
  ]);
  expect(pushedOn('closed')).toEqual([]);
});

it('opens a clip in a new player when the old one has just been told to close', async () => {
  register(ECHO);
  await ask('openNativeVideoPlayer', '/a.mov', 'MOV');
  await expect.poll(echoed).toHaveLength(1);
  await ask('videoPlayerClose');
  await ask('openNativeVideoPlayer', '/b.mov', 'MOV');
  await expect
    .poll(() => echoed().map((args) => readPlayerArguments(args)?.file))
    .toEqual(['/a.mov', '/b.mov']);
  expect(pushedOn('closed')).toHaveLength(1);
});

it('opens no player that is not wanted any more by the time that it could start', async () => {
  register(ECHO);
  const starting = ask('openNativeVideoPlayer', '/a.mov', 'MOV');
  await ask('videoPlayerClose');
  expect(await starting).toEqual({ success: true });
  expect(isVideoPlayerActive()).toBe(false);

  await ask('openNativeVideoPlayer', '/a.mov', 'MOV');
  const next = ask('openNativeVideoPlayer', '/b.mov', 'MOV');
  // As when the user closes its window.
  stopVideoServer();
  expect(await next).toEqual({ success: true });
  expect(isVideoPlayerActive()).toBe(false);
});

it('reports a player that ends with an error, however early', async () => {
  register('process.exit(3)');
  const answer = await ask('openNativeVideoPlayer', '/a.mov', 'MOV');
  await ask('videoPlayerSetLut', '/a.cube');
  await expect.poll(() => JSON.stringify([answer, pushedOn('error')])).toContain('unexpectedly (code=3)');
  expect(isVideoPlayerActive()).toBe(false);
});

it('reports a player that can not be started', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  register('', { ownProgram: () => ({ bin: path.join(userDataFolder(), 'gone'), args: [] }) });
  const answer = await ask('openNativeVideoPlayer', '/a.mov', 'MOV');
  expect(answer).toEqual({ success: false, error: expect.stringContaining('Launch error: ') });
  expect(isVideoPlayerActive()).toBe(false);
});

const clip = sampleMedia('video', 'apple-iphone6-gps.mov');
it.skipIf(!existsSync(clip) || spawnSync('ffprobe', ['-version']).error)(
  "gives a saved still its clip's camera, and the time of its frame",
  async () => {
    const stillAt = async (seconds: number) => {
      const still = path.join(userDataFolder(), `${seconds}.jpg`);
      await sharp({ create: { width: 8, height: 8, channels: 3, background: 'grey' } }).toFile(still);
      await handleFrameExifInjection(still, clip, seconds, 30);
      return (await readStillMetadata(still))?.metadata;
    };
    const [first, later] = [await stillAt(0), await stillAt(3)];
    expect(later?.cameraModel).toContain('iPhone');
    expect(Date.parse(later?.creationTime ?? '') - Date.parse(first?.creationTime ?? '')).toBe(3000);
  },
);
