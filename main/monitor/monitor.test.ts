import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { setUserDataFolder } from '../userDataFolder.ts';
import {
  keepErrors,
  recordProcessMonitorEvent,
  startProcessUsageWatch,
  stopProcessUsageWatch,
} from './index.ts';
import { logLine } from './logLine.ts';
import { PROCESS_MONITOR_MAX_BYTES } from './processLog.ts';

let folder: string;
beforeEach(() => {
  folder = makeTemporaryFolder();
  setUserDataFolder(folder);
});

const read = (name: string) => readFileSync(join(folder, name), 'utf8');
const events = (name = 'process-monitor.log') =>
  read(name)
    .trim()
    .split('\n')
    .map((line) => JSON.parse(line));

describe('a line of the log', () => {
  const error = new RangeError('too far');
  error.stack = undefined;
  const cyclic: Record<string, unknown> = { pid: 1 };
  cyclic.self = [cyclic];
  const shared = { a: 1 };

  it.each([
    ['no details', {}, ''],
    ['an absent and a null detail', { pid: undefined, code: null }, ',"code":null'],
    ['an error', { error }, ',"error":{"name":"RangeError","message":"too far"}'],
    ['nested records', { info: { args: ['-i', 2, true] } }, ',"info":{"args":["-i",2,true]}'],
    ['a number that is none', { cpu: Number.NaN }, ',"cpu":null'],
    ['other values', { size: 5n, at: Symbol('x') }, ',"size":"5","at":"Symbol(x)"'],
    ['details that hold themselves', cyclic, ',"pid":1,"self":["[circular]"]'],
    ['one record twice', { x: shared, y: shared }, ',"x":{"a":1},"y":{"a":1}'],
  ])('with %s', (_, details, written) => {
    expect(logLine(new Date(0), 'main-process', 'ready', details)).toBe(
      `{"ts":"1970-01-01T00:00:00.000Z","scope":"main-process","event":"ready"${written}}\n`,
    );
  });

  it('cuts long texts, also those of errors', () => {
    const long = 'x'.repeat(1_000_000);
    expect(logLine(new Date(0), 's', 'e', { long, error: new Error(long) }).length).toBeLessThan(20_000);
  });
});

it('starts a new log when the old one is full, and keeps that one', () => {
  const full = 'x'.repeat(PROCESS_MONITOR_MAX_BYTES);
  writeFileSync(join(folder, 'process-monitor.log'), full);
  writeFileSync(join(folder, 'process-monitor.1.log'), 'older');
  recordProcessMonitorEvent('main-process', 'ready');
  expect(read('process-monitor.1.log')).toBe(full);
  expect(events()).toMatchObject([{ event: 'ready' }]);
});

it('does not trouble its caller when the log cannot be written', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  writeFileSync(join(folder, 'file'), '');
  setUserDataFolder(join(folder, 'file'));
  recordProcessMonitorEvent('main-process', 'ready');
  expect(warn).toHaveBeenCalledWith('[process-monitor] write failed:', expect.any(String));
  warn.mockRestore();
});

it('keeps warnings and errors without their secrets, few of a flood, and goes on when it cannot', () => {
  const printed = (['warn', 'error'] as const).map((level) =>
    vi.spyOn(console, level).mockImplementation(() => {}),
  );
  keepErrors();
  console.warn('[lightroom]', new Error('HTTP 401: {"access_token":"abc", "code":"x"}'));
  for (let photo = 0; photo < 1000; photo++)
    console.error(`[thumbnails] there is no space left on the disk: ${photo}`);
  const kept = events('errors.log');
  writeFileSync(join(folder, 'file'), '');
  setUserDataFolder(join(folder, 'file'));
  console.error('[EditMode] the edit could not be saved');
  const printedCounts = printed.map(({ mock }) => mock.calls.length);
  for (const spy of printed) spy.mockRestore();

  expect(kept).toHaveLength(21);
  expect(kept[0]).toMatchObject({
    event: 'warn',
    text: expect.stringContaining('HTTP 401: {"access_token":"***", "code":"x"}'),
  });
  expect(printedCounts).toEqual([2, 1001]);
});

describe.skipIf(process.platform === 'win32')('the watch over a process', () => {
  it('runs once, however often it is started', async () => {
    startProcessUsageWatch('main-process', process.pid);
    startProcessUsageWatch('main-process', process.pid);
    await vi.waitFor(() => expect(events().at(-1)).toMatchObject({ event: 'usage', pid: process.pid }), 5000);
    stopProcessUsageWatch('main-process', process.pid);
    stopProcessUsageWatch('main-process', process.pid);
    expect(events().map(({ event }) => event)).toEqual(['usage-watch-start', 'usage', 'usage-watch-stop']);
  });

  it('ends when the process is gone', async () => {
    const noProcess = 2 ** 30;
    startProcessUsageWatch('ai-helper', noProcess);
    await vi.waitFor(
      () => expect(events().at(-1)).toMatchObject({ event: 'usage-watch-stop', reason: 'missing' }),
      5000,
    );
  });
});
