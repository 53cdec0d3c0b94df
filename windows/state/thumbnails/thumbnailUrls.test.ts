import { beforeEach, expect, it } from 'vitest';
import { useFileStore } from '../store/fileStore.ts';
import { exampleWindow } from '../testing/exampleWindow.ts';
import {
  clearAllThumbnailCache,
  fetchThumbnail,
  getCachedThumbnailSnapshot,
  invalidateThumbnailCache,
} from './thumbnailUrls.ts';

const answers: ((path: string) => void)[] = [];
let { requests } = exampleWindow();

beforeEach(() => {
  answers.length = 0;
  ({ requests } = exampleWindow({
    getThumbnailPath: () =>
      new Promise((resolve) => {
        answers.push((path) => resolve({ path, preRotated: true }));
      }),
  }));
  clearAllThumbnailCache();
});

const versionIn = (url: string | undefined) => Number(/\?v=(\d+)$/.exec(url ?? '')?.[1]);

it('asks once for two cards, and not at all for a third', async () => {
  const cards = [fetchThumbnail('/v/a.nef'), fetchThumbnail('/v/a.nef')];
  answers[0]?.('/t/a.jpg');
  const [first, second] = await Promise.all(cards);
  expect(first).toEqual(second);
  expect(first?.url).toMatch(/^kivoma-video:\/\/media\/%2Ft%2Fa\.jpg\?v=\d+$/);
  expect(await fetchThumbnail('/v/a.nef')).toEqual(first);
  expect(requests.length).toBe(1);
});

it('drops an answer about a thumbnail that was made anew meanwhile', async () => {
  const early = fetchThumbnail('/v/a.nef');
  invalidateThumbnailCache(['/v/a.nef']);
  const late = fetchThumbnail('/v/a.nef');
  answers[1]?.('/t/new.jpg');
  await late;
  answers[0]?.('/t/old.jpg');
  expect((await early).url).toContain('new.jpg');
  expect(getCachedThumbnailSnapshot('/v/a.nef')?.url).toContain('new.jpg');
  expect(requests.length).toBe(2);
});

it('has the page load a thumbnail again once it was made anew, but no other', () => {
  const { setThumbnails } = useFileStore.getState();
  setThumbnails([
    { filePath: '/v/a.nef', thumbPath: '/t/a.jpg', preRotated: true },
    { filePath: '/v/b.rw2', thumbPath: '/t/b_thumb.jpg', preRotated: true },
    { filePath: '/v/c.rw2', thumbPath: '/t/c_rw2v2_thumb.jpg', preRotated: true },
  ]);
  const versions = () =>
    ['/v/a.nef', '/v/c.rw2'].map((path) => versionIn(getCachedThumbnailSnapshot(path)?.url));
  const [a = 0, c = 0] = versions();
  invalidateThumbnailCache(['/v/a.nef']);
  expect(versions()).toEqual([a + 1, c]);
  expect(getCachedThumbnailSnapshot('/v/b.rw2'), 'made by an earlier version').toBeNull();
});
