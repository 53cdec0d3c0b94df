import { expect, it, vi } from 'vitest';
import { library, renewThumbnailSoon } from './libraryState.ts';
import { loadFiles } from './loadFiles.ts';

const listing = { ok: true, folders: [], files: [{ id: 'a' }, { id: 'b' }], filters: {}, settings: {} };
vi.stubGlobal('fetch', async () => Response.json(listing));
vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {} });

it('asks again for the thumbnail of a photo whose edit was stored and removed between two listings', async () => {
  await loadFiles();
  renewThumbnailSoon('a');
  await loadFiles();
  expect([...library.outdatedIds]).toEqual(['a']);
});
