import { readdirSync } from 'node:fs';
import path from 'node:path';
import { expect, it, vi } from 'vitest';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { getThumbnailDir } from '../store/index.ts';
import { setUserDataFolder } from '../userDataFolder.ts';
import { cornersPicture } from './testing/examplePictures.ts';
import { removeUnfinished } from './unfinished.ts';
import { writeThumbnail } from './writeThumbnail.ts';

/** The application ends before a thumbnail gets its name. */
const rename = vi.hoisted(() => vi.fn(() => new Promise<void>(() => {})));
vi.mock(import('node:fs/promises'), async (original) => ({ ...(await original()), rename }));

const folder = makeTemporaryFolder();

it('removes with the next start what the last run was cut off from finishing', async () => {
  setUserDataFolder(folder);
  void writeThumbnail(
    await cornersPicture(40, 20).jpeg().toBuffer(),
    path.join(getThumbnailDir(), 'a_thumb.jpg'),
  );
  await vi.waitFor(() => expect(rename).toHaveBeenCalled());
  removeUnfinished();
  expect(readdirSync(getThumbnailDir())).toEqual([]);
});
