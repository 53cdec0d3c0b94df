import { beforeEach, expect, it } from 'vitest';
import { normalizeCustomTagSettings } from '../../../common/library/customTags.ts';
import { getCurrentVisibleFiles } from '../list/index.ts';
import { exampleFile, exampleWindow } from '../testing/exampleWindow.ts';
import { useFileStore } from './fileStore.ts';
import { selectOnly } from './selection.ts';

const { getState } = useFileStore;
const codes = ['A', 'B', 'C', 'D', 'E', 'F'];
const tags = codes.map((code) => ({ id: code, code }));
let requests: unknown[][];

beforeEach(() => {
  ({ requests } = exampleWindow());
  getState().clearCustomTags(['/a.nef', '/b.nef']);
  getState().setCustomTagSettings(normalizeCustomTagSettings({ enabled: true, tags }));
  requests.length = 0;
});

it('shows ratings at once and sends them on, also when they are taken away', () => {
  getState().setFileRating(['/a.nef'], 4);
  expect(getState().fileRatings.get('/a.nef')).toBe(4);
  getState().setFileRating(['/a.nef'], 0);
  expect(getState().fileRatings.has('/a.nef')).toBe(false);
  expect(requests).toEqual([
    ['setRating', ['/a.nef'], 4],
    ['setRating', ['/a.nef'], 0],
  ]);
});

it('leaves a file at its place among the stars until the user goes on', () => {
  const files = ['/a.nef', '/b.nef', '/c.nef'].map((path) => exampleFile(path));
  const [a, b] = files;
  const shown = () => getCurrentVisibleFiles(getState()).map(({ filePath }) => filePath);
  useFileStore.setState({ files, sortBy: 'rating', sortOrder: 'asc', ...(a && selectOnly(a)) });
  getState().setFileRating(['/a.nef'], 5);
  getState().setGridScrollState('/b.nef', 0);
  expect(shown()).toEqual(['/a.nef', '/b.nef', '/c.nef']);
  useFileStore.setState({ ...(b && selectOnly(b)) });
  expect(shown()).toEqual(['/b.nef', '/c.nef', '/a.nef']);

  getState().setFileRating(['/b.nef'], 2);
  useFileStore.setState({ sortOrder: 'desc' });
  expect(shown()).toEqual(['/a.nef', '/b.nef', '/c.nef']);
  // From a phone, for instance.
  getState().setFileRating(['/c.nef'], 3);
  expect(shown()).toEqual(['/a.nef', '/c.nef', '/b.nef']);
});

it('gives a file five tags at most, and sends only what changes something', () => {
  getState().addCustomTags(['/a.nef'], ['A', 'B', 'C', 'D', 'unknown']);
  getState().addCustomTags(['/a.nef', '/b.nef'], ['E', 'F']);
  expect(getState().fileCustomTags.get('/a.nef')).toEqual(['A', 'B', 'C', 'D', 'E']);
  expect(getState().fileCustomTags.get('/b.nef')).toEqual(['E', 'F']);

  requests.length = 0;
  getState().addCustomTags(['/a.nef'], ['F']);
  getState().addCustomTags(['/a.nef'], ['unknown']);
  expect(requests).toEqual([]);

  getState().removeCustomTags(['/b.nef'], ['E', 'F']);
  expect(getState().fileCustomTags.has('/b.nef')).toBe(false);
});
