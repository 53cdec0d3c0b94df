import { beforeEach, expect, it } from 'vitest';
import type { ClipAnalysis } from '../../../common/services/aiAnalysis.ts';
import { library } from '../connection.ts';
import { openLibrary } from '../open.ts';
import { listed, seen } from '../testing/exampleRecords.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import { setCachedEntry } from './cacheWrites.ts';
import { getClipAnalysis, getUnanalyzedWithThumbs, upsertClipAnalysis } from './clipAnalysis.ts';
import { upsertPersistedFiles } from './listing.ts';
import { getAllSavedFilters, upsertSavedFilter } from './savedSearches.ts';
import { getSearchVocabulary } from './searchVocabulary.ts';
import {
  getFilePathsByTags,
  getUntranslatedTags,
  getVisionTagsWithCounts,
  upsertTagTranslations,
} from './visionTags.ts';

withTemporaryUserData();
beforeEach(openLibrary);

const analysis: ClipAnalysis = {
  filePath: '/a/b/1.nef',
  faces_count: 1,
  has_child: true,
  has_adult: false,
  has_pet: false,
  pet_type: null,
  scene_types: ['sunset', 'beach'],
  face_quality_max: null,
  head_body_ratios: [0.5],
  analyzed_at: '2024-05-03T09:15:02Z',
  frame_count: 1,
};
const analyse = (filePath: string, scene_types: string[]) =>
  upsertClipAnalysis({ ...analysis, filePath, scene_types });

it('counts and finds vision tags', () => {
  analyse('/a/b/1.nef', ['sunset', 'beach']);
  analyse('/a/b\\2.mov', ['beach']);
  analyse('/a/bc/3.nef', ['city']);
  analyse('/a/b/gone.nef', ['city']);
  upsertPersistedFiles([
    listed('/a/b/1.nef'),
    listed('/a/b\\2.mov', { mediaType: 'movie' }),
    listed('/a/bc/3.nef'),
  ]);

  expect(getVisionTagsWithCounts('all', '')).toEqual([
    { tag: 'beach', count: 2 },
    { tag: 'city', count: 2 },
    { tag: 'sunset', count: 1 },
  ]);
  expect(getVisionTagsWithCounts('still', '/a/b')).toEqual([
    { tag: 'sunset', count: 1 },
    { tag: 'beach', count: 1 },
  ]);
  expect(getFilePathsByTags(['beach', 'sunset'])).toEqual(['/a/b/1.nef']);
  expect(getFilePathsByTags(['beach', 'sunset'], 'or')).toEqual(['/a/b/1.nef', '/a/b\\2.mov']);
  expect(getFilePathsByTags(['city'], 'and', 'all', '/a/b')).toEqual([]);

  upsertTagTranslations({ beach: '海岸' });
  expect(getUntranslatedTags().sort()).toEqual(['city', 'sunset']);
});

it('reads an analysis back, and only the damaged value of one as empty', () => {
  upsertClipAnalysis(analysis);
  expect(getClipAnalysis(analysis.filePath)).toEqual(analysis);
  library().exec(`UPDATE clip_analysis SET scene_types = '["bea'`);
  expect(getClipAnalysis(analysis.filePath)).toEqual({ ...analysis, scene_types: [] });
  expect(getVisionTagsWithCounts()).toEqual([]);
});

it('gathers the vocabulary of a library in which one record is damaged', () => {
  setCachedEntry(seen('/1', { metadata: '{"cameraModel":"Z 8","lensModel":"","creationTime":"2024"}' }));
  setCachedEntry(seen('/2', { metadata: '{"cameraModel":"Z 8","creationTime":"2020"}' }));
  setCachedEntry(seen('/3', { metadata: '{"came' }));
  upsertPersistedFiles([listed('/1'), listed('/2')]);
  analyse('/1', ['beach']);
  expect(getSearchVocabulary()).toEqual({
    cameras: ['Z 8'],
    lenses: [],
    codecs: ['NEF'],
    visionKeywords: ['beach'],
    dateRange: { earliest: '2020', latest: '2024' },
  });
});

it('names the files that are still to be looked at, the latest first', () => {
  upsertPersistedFiles(['/old', '/new', '/done', '/bare'].map((each, mtime) => listed(each, { mtime })));
  for (const each of ['/old', '/new', '/done']) setCachedEntry(seen(each, { thumbPath: '/t.jpg' }));
  analyse('/done', []);
  expect(getUnanalyzedWithThumbs().map(({ filePath }) => filePath)).toEqual(['/new', '/old']);
});

it('keeps when and where a saved filter was first made', () => {
  const first = { id: 'f', name: 'a', conditions: '1', created_at: 1, updated_at: 1, source: 'gui' };
  upsertSavedFilter({ ...first, auto_update: 0, clip_count: 1 });
  const second = {
    id: 'f',
    name: 'b',
    conditions: '2',
    updated_at: 2,
    auto_update: 1,
    clip_count: 2,
  } as const;
  upsertSavedFilter({ ...second, created_at: 2, source: 'chat' });
  expect(getAllSavedFilters()).toEqual([{ ...first, ...second }]);
});
