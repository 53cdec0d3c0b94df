import type { SavedFilter, SavedSelection } from '../../../common/services/aiAnalysis.ts';
import { statement } from '../connection.ts';

// A filter or selection that is saved again keeps when and where it was first made.
const storeFilter = statement<[SavedFilter]>(`
  INSERT INTO saved_filters (id, name, conditions, created_at, updated_at, source, auto_update, clip_count)
  VALUES (@id, @name, @conditions, @created_at, @updated_at, @source, @auto_update, @clip_count)
  ON CONFLICT (id) DO UPDATE SET
    name = excluded.name, conditions = excluded.conditions, updated_at = excluded.updated_at,
    auto_update = excluded.auto_update, clip_count = excluded.clip_count`);
const readFilters = statement<[], SavedFilter>('SELECT * FROM saved_filters ORDER BY updated_at DESC');
const removeFilter = statement<[id: string]>('DELETE FROM saved_filters WHERE id = ?');

const storeSelection = statement<[SavedSelection]>(`
  INSERT INTO saved_selections (id, name, file_paths, created_at, source)
  VALUES (@id, @name, @file_paths, @created_at, @source)
  ON CONFLICT (id) DO UPDATE SET name = excluded.name, file_paths = excluded.file_paths`);
const readSelections = statement<[], SavedSelection>(
  'SELECT * FROM saved_selections ORDER BY created_at DESC',
);
const removeSelection = statement<[id: string]>('DELETE FROM saved_selections WHERE id = ?');

export function upsertSavedFilter(filter: SavedFilter): void {
  storeFilter.run(filter);
}

/** The last changed first. */
export function getAllSavedFilters(): SavedFilter[] {
  return readFilters.all();
}

export function deleteSavedFilter(id: string): void {
  removeFilter.run(id);
}

export function upsertSavedSelection(selection: SavedSelection): void {
  storeSelection.run(selection);
}

/** The latest first. */
export function getAllSavedSelections(): SavedSelection[] {
  return readSelections.all();
}

export function deleteSavedSelection(id: string): void {
  removeSelection.run(id);
}
