import type { PersistedFileEntry } from '../../../common/library/mediaFile.ts';
import { statement } from '../connection.ts';
import { parseStringList } from './clipAnalysis.ts';
import { getVisionTagsWithCounts } from './visionTags.ts';

/** The words that the library itself offers for a search. */
export interface SearchVocabulary {
  cameras: string[];
  lenses: string[];
  codecs: string[];
  /** The most frequent first. */
  visionKeywords: string[];
  /** Capture times. */
  dateRange: { earliest: string | null; latest: string | null };
}

interface MetadataSummary {
  /** JSON arrays. */
  cameras: string;
  lenses: string;
  earliest: string | null;
  latest: string | null;
}

// All in one query, since each one that looks into the metadata takes its time.
const summarizeMetadata = statement<[], MetadataSummary>(`
  SELECT
    json_group_array(DISTINCT camera) FILTER (WHERE camera <> '') AS cameras,
    json_group_array(DISTINCT lens) FILTER (WHERE lens <> '') AS lenses,
    min(time) AS earliest,
    max(time) AS latest
  FROM (
    SELECT metadata ->> 'cameraModel' AS camera, metadata ->> 'lensModel' AS lens,
      nullif(metadata ->> 'creationTime', '') AS time
    FROM cache WHERE json_valid(metadata)
  )`);
const readCodecs = statement<[], { codecType: string }>('SELECT DISTINCT codecType FROM files');

export function getSearchVocabulary(): SearchVocabulary {
  const summary = summarizeMetadata.get();
  return {
    cameras: parseStringList(summary?.cameras),
    lenses: parseStringList(summary?.lenses),
    codecs: readCodecs.all().map(({ codecType }) => codecType),
    visionKeywords: getVisionTagsWithCounts().map(({ tag }) => tag),
    dateRange: { earliest: summary?.earliest ?? null, latest: summary?.latest ?? null },
  };
}

/** What a search asks of a listed file. */
export type SearchableFile = Pick<PersistedFileEntry, 'filePath' | 'codecType' | 'mediaType'> &
  Record<'cameraModel' | 'lensModel' | 'creationTime', string | null>;

const readSearchable = statement<[], SearchableFile>(`
  SELECT files.filePath, codecType, mediaType, metadata ->> 'cameraModel' AS cameraModel,
    metadata ->> 'lensModel' AS lensModel, metadata ->> 'creationTime' AS creationTime
  FROM files LEFT JOIN cache ON cache.filePath = files.filePath AND json_valid(metadata)`);

export function getSearchableFiles(): SearchableFile[] {
  return readSearchable.all();
}
