import { stat } from 'node:fs/promises';
import sharp from 'sharp';
import { afterEach, expect, it, vi } from 'vitest';
import { at, withVolumes } from '../folders/testing/exampleVolumes.ts';
import { loadFile } from './loadFile.ts';

vi.mock('node:fs/promises', { spy: true });
withVolumes();
afterEach(() => void vi.useRealTimers());

it('waits for a disk that wakes slowly, when nothing is known of the file yet', async () => {
  const filePath = at('a.jpg');
  await sharp({ create: { width: 8, height: 6, channels: 3, background: 'grey' } }).toFile(filePath);
  const status = await stat(filePath);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.mocked(stat).mockReturnValueOnce(new Promise((resolve) => setTimeout(resolve, 8000, status)));

  const loading = loadFile(filePath);
  await vi.advanceTimersByTimeAsync(8000);
  expect((await loading).record).toMatchObject({ resolution: '8x6' });
});
