/*
 * Keeps one row per analysis in the clip_analysis table and converts between rows and the records
 * that callers use. Flags are stored as 0 or 1 and lists as JSON text, because SQLite has no type
 * for either, and both getters undo this through the same conversion. The table also serves as the
 * list of finished work: a file without a row counts as unanalyzed, so clearing the table makes
 * every listed file with a thumbnail come up again.
 */
import { parseJson } from '../../../common/base/json.ts';
import type { ClipAnalysis } from '../../../common/services/aiAnalysis.ts';
import { statement } from '../connection.ts';

type Flag = 'has_child' | 'has_adult' | 'has_pet';
type List = 'scene_types' | 'head_body_ratios';
type Stored = Omit<ClipAnalysis, Flag | List> & Record<Flag, number> & Record<List, string | null>;

/**
 * REPLACE swaps the whole conflicting row instead of merging columns, so a caller must bring all
 * values, not just the changed ones.
 */
const store = statement<[Stored]>(`
  INSERT OR REPLACE INTO clip_analysis
    (filePath, faces_count, has_child, has_adult, has_pet, pet_type, scene_types, face_quality_max,
      head_body_ratios, analyzed_at, frame_count)
  VALUES
    (@filePath, @faces_count, @has_child, @has_adult, @has_pet, @pet_type, @scene_types, @face_quality_max,
      @head_body_ratios, @analyzed_at, @frame_count)`);
const readOne = statement<[filePath: string], Stored>('SELECT * FROM clip_analysis WHERE filePath = ?');
const readAll = statement<[], Stored>('SELECT * FROM clip_analysis');
/**
 * The inner join drops files that have no cache row, as there is no thumbnail path to return for
 * them.
 */
const readUnanalyzed = statement<[], { filePath: string; thumbPath: string }>(`
  SELECT filePath, thumbPath FROM files JOIN cache USING (filePath)
  WHERE thumbPath IS NOT NULL AND filePath NOT IN (SELECT filePath FROM clip_analysis)
  ORDER BY files.mtime DESC`);
const removeAll = statement<[]>('DELETE FROM clip_analysis');

export function upsertClipAnalysis(analysis: ClipAnalysis): void {
  store.run({
    ...analysis,
    has_child: Number(analysis.has_child),
    has_adult: Number(analysis.has_adult),
    has_pet: Number(analysis.has_pet),
    scene_types: JSON.stringify(analysis.scene_types),
    head_body_ratios: JSON.stringify(analysis.head_body_ratios),
  });
}

export function getClipAnalysis(filePath: string): ClipAnalysis | null {
  const stored = readOne.get(filePath);
  return stored ? analysisOf(stored) : null;
}

export function getAllClipAnalysis(): ClipAnalysis[] {
  return readAll.all().map(analysisOf);
}

/** Listed files that have a thumbnail to look at, the latest first. */
export function getUnanalyzedWithThumbs(): { filePath: string; thumbPath: string }[] {
  return readUnanalyzed.all();
}

export function clearAllClipAnalysis(): void {
  removeAll.run();
  console.log('[cache] clip_analysis cleared');
}

/**
 * Only a stored 1 becomes true, so 0 and null both read as false. List items of the wrong type are
 * dropped singly: '[0.5,"x"]' gives the ratios [0.5].
 */
function analysisOf(stored: Stored): ClipAnalysis {
  return {
    ...stored,
    has_child: stored.has_child === 1,
    has_adult: stored.has_adult === 1,
    has_pet: stored.has_pet === 1,
    scene_types: parseStringList(stored.scene_types),
    head_body_ratios: storedList(stored.head_body_ratios).filter((ratio) => typeof ratio === 'number'),
  };
}

/** The texts of a stored list. */
export function parseStringList(list: string | null | undefined): string[] {
  return storedList(list ?? null).filter((item) => typeof item === 'string');
}

/** Empty when the text is damaged: one bad value must not hide the other analyses. */
function storedList(text: string | null): unknown[] {
  const value = parseJson(text);
  // Valid JSON that is no array, such as '{"a":1}', counts as empty too, so callers can filter the
  // result unchecked.
  return Array.isArray(value) ? value : [];
}
