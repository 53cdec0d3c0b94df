/*
 * Checks that ratings reach the disk soon, by watching which files are opened.
 */
import { open } from 'node:fs/promises';
import { expect, it, vi } from 'vitest';
import { batchSetRating } from './marks/index.ts';
import { getDbPath, openLibrary } from './open.ts';
import { withTemporaryUserData } from './testing/temporaryLibrary.ts';

// With `spy`, the real functions still run and their calls are recorded.
vi.mock('node:fs/promises', { spy: true });
withTemporaryUserData();

it('writes what was rated through to the disk within two seconds, and a burst of ratings together', async () => {
  openLibrary();
  for (let photo = 0; photo < 100; photo++) batchSetRating([`/${photo}.jpg`], 3);
  await vi.waitFor(() => expect(open).toHaveBeenCalled(), { timeout: 2_000 });
  // The loop ends before the one-second wait can, so 100 ratings share one flush.
  expect(vi.mocked(open).mock.calls).toEqual([[`${getDbPath()}-wal`, 'r+']]);
});
