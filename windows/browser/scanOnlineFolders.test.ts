import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useFileStore } from '../state/index.ts';
import { exampleWindow } from '../state/testing/exampleWindow.ts';
import { scanOnlineFolders } from './scanOnlineFolders.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it.each<[string, [afterMs: number, folderPath: string, isOnline: boolean][], string[][]]>([
  [
    'two drives within the wait',
    [
      [0, '/a', true],
      [300, '/b', true],
      [499, '/b', true],
    ],
    [['/a', '/b']],
  ],
  [
    'a drive that goes again',
    [
      [0, '/a', true],
      [100, '/a', false],
    ],
    [],
  ],
  [
    'one of two that goes again',
    [
      [0, '/a', true],
      [0, '/b', true],
      [100, '/a', false],
    ],
    [['/b']],
  ],
  [
    'two drives with time between them',
    [
      [0, '/a', true],
      [500, '/b', true],
    ],
    [['/a'], ['/b']],
  ],
])('%s', (_what, reports, scans) => {
  const { push, requests } = exampleWindow();
  useFileStore.setState({ isScanning: false });
  const end = scanOnlineFolders();
  for (const [afterMs, folderPath, isOnline] of reports) {
    vi.advanceTimersByTime(afterMs);
    push('onVolumeStatusChanged', { folderPath, isOnline });
  }
  vi.advanceTimersByTime(500);
  end();
  expect(requests).toEqual(scans.map((folders) => ['scanFoldersDelta', folders]));
  expect(useFileStore.getState().isScanning).toBe(scans.length > 0);
});
