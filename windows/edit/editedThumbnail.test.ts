/*
 * Checks the order of saving an edited thumbnail and announcing it, with a fake renderer and a
 * save that the test itself completes.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { DEFAULT_EDIT } from '../../common/edit/edit.ts';
import { exampleWindow } from '../state/testing/exampleWindow.ts';
import { renderEditedThumbnail } from './editedThumbnail.ts';

const drawing = { ...DEFAULT_EDIT, baseRotation90: 0 };

afterEach(() => vi.unstubAllGlobals());

test('cards reload their thumbnail only once the edited one has been saved', async () => {
  const saved = Promise.withResolvers<{ ok: true }>();
  const { page, requests } = exampleWindow({ exportSaveEditedThumb: () => saved.promise });
  const reload = vi.fn();
  page.addEventListener('thumbnail-regenerated', reload);
  const renderJpeg = async () => ({ width: 640, height: 427, bytes: Uint8Array.of(1, 2, 3) });

  const done = renderEditedThumbnail({ renderJpeg }, drawing, { filePath: '/photos/a.jpg', updatedAt: 7 });
  // The bytes 1, 2, 3 are AQID in base64, and 7 is `updatedAt`, handed through. The save is still
  // pending here, so a reload sent too early would fail the next check.
  await expect.poll(() => requests).toEqual([['exportSaveEditedThumb', '/photos/a.jpg', 'AQID', 7]]);
  expect(reload).not.toHaveBeenCalled();
  saved.resolve({ ok: true });
  await done;
  expect(reload).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ detail: ['/photos/a.jpg'] }));
});
