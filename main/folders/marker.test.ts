import { open } from 'node:fs/promises';
import path from 'node:path';
import { expect, it, vi } from 'vitest';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { ensureFolderId, KIVOMA_MARKER_FILE_NAME } from './marker.ts';

vi.mock('node:fs/promises', { spy: true });

it('writes the marker of a new folder through to the disk, so that a power cut leaves none empty', async () => {
  const folder = makeTemporaryFolder();
  await ensureFolderId(folder);
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith(path.join(folder, KIVOMA_MARKER_FILE_NAME), 'r+'));
});
