import { afterEach, expect, it, vi } from 'vitest';
import { organizeSettings } from '../../common/organize/organizeSettings.ts';
import type { TransferPreview } from '../../common/organize/transfer.ts';
import { exampleWindow } from '../state/testing/exampleWindow.ts';
import { followImportPreview, type ImportPreview } from './followImportPreview.ts';
import { runOrganize } from './runOrganize.ts';

afterEach(() => void vi.useRealTimers());

const planWith = (pendingLocalFiles: number): TransferPreview => ({
  items: [],
  errors: [],
  pendingPaths: [],
  summary: { local: null, totalFiles: 0, pendingLocalFiles },
});

it('plans an import anew until no file is pending', async () => {
  vi.useFakeTimers();
  const pending = [9, 4, 4, 0];
  exampleWindow({ importPreview: () => planWith(pending.shift() ?? -1) });
  const shown: ImportPreview[] = [];
  followImportPreview('/card', '/library', (preview) => shown.push(preview));
  await vi.runAllTimersAsync();
  expect(shown).toEqual([
    { state: 'building' },
    ...[9, 4, 4, 0].map((count) => ({ state: 'ready', plan: planWith(count) })),
  ]);
});

it('neither shows nor applies a plan that comes after it was given up', async () => {
  vi.useFakeTimers();
  const plan = Promise.withResolvers<TransferPreview>();
  const { requests } = exampleWindow({
    organizeGetSettings: () => ({ ...organizeSettings.default, sourceFolder: '/inbox', driveEnabled: true }),
    organizePreview: () => plan.promise,
    importPreview: () => plan.promise,
  });
  const shown: unknown[] = [];
  const stops = [
    followImportPreview('/card', '/library', (state) => shown.push(state)),
    runOrganize((state) => shown.push(state)),
  ];
  await vi.runAllTimersAsync();
  for (const stop of stops) stop();
  plan.resolve(planWith(0));
  await vi.runAllTimersAsync();
  expect(shown).toEqual([{ state: 'building' }]);
  expect(requests.slice(-3).map(([name]) => name)).toEqual([
    'organizePreview',
    'transferCancelPreview',
    'transferCancelPreview',
  ]);
});
