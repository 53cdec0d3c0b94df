import { hasPathPrefix } from '../../../common/base/paths.ts';
import type { MediaType } from '../../../common/library/mediaFile.ts';
import type { VisionTags } from '../../../common/services/aiAnalysis.ts';
import { inTransaction, statement } from '../connection.ts';
import { parseStringList } from './clipAnalysis.ts';

interface Tagged {
  filePath: string;
  scene_types: string;
  /** Null when the file is no longer listed. */
  mediaType: MediaType | null;
}

const readTagged = statement<[], Tagged>(`
  SELECT filePath, scene_types, mediaType FROM clip_analysis LEFT JOIN files USING (filePath)
  WHERE scene_types IS NOT NULL ORDER BY clip_analysis.rowid`);
const readTranslations = statement<[], { tag: string; ja: string }>('SELECT tag, ja FROM tag_translations');
const storeTranslation = statement<[tag: string, ja: string]>(
  'INSERT OR REPLACE INTO tag_translations (tag, ja) VALUES (?, ?)',
);

/** The most frequent first, equally frequent ones in the order in which they were first seen. */
export function getVisionTagsWithCounts(
  mediaType?: MediaType | 'all',
  folderScope?: string | null,
): VisionTags['tags'] {
  const counts = new Map<string, number>();
  for (const tag of taggedFiles(mediaType, folderScope).flatMap(({ tags }) => tags)) {
    counts.set(tag, (counts.get(tag) ?? 0) + 1);
  }
  return [...counts].map(([tag, count]) => ({ tag, count })).sort((a, b) => b.count - a.count);
}

/** Files that carry all of the tags or, in the other mode, any of them. None for no tags. */
export function getFilePathsByTags(
  tags: readonly string[],
  mode: 'and' | 'or' = 'and',
  mediaType?: MediaType | 'all',
  folderScope?: string | null,
): string[] {
  if (tags.length === 0) return [];
  return taggedFiles(mediaType, folderScope)
    .filter(({ tags: own }) => {
      const isOwn = (tag: string) => own.includes(tag);
      return mode === 'and' ? tags.every(isOwn) : tags.some(isOwn);
    })
    .map(({ filePath }) => filePath);
}

/** In a media type or folder, only files that are still listed count. */
function taggedFiles(mediaType: MediaType | 'all' = 'all', folderScope: string | null = null) {
  const isInScope = (file: Tagged) =>
    file.mediaType !== null &&
    (mediaType === 'all' || file.mediaType === mediaType) &&
    (!folderScope || hasPathPrefix(file.filePath, folderScope));
  const isEverything = mediaType === 'all' && !folderScope;
  return readTagged
    .all()
    .filter((file) => isEverything || isInScope(file))
    .map(({ filePath, scene_types }) => ({ filePath, tags: parseStringList(scene_types) }));
}

export function upsertTagTranslations(translations: Record<string, string>): void {
  inTransaction(() => {
    for (const [tag, japanese] of Object.entries(translations)) storeTranslation.run(tag, japanese);
  });
}

/** Japanese text by tag. */
export function getTagTranslations(): Record<string, string> {
  return Object.fromEntries(readTranslations.all().map(({ tag, ja }) => [tag, ja]));
}

export function getUntranslatedTags(): string[] {
  const translated = new Set(Object.keys(getTagTranslations()));
  return getVisionTagsWithCounts()
    .map(({ tag }) => tag)
    .filter((tag) => !translated.has(tag));
}
