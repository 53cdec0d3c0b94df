import type { EditParamsRow } from '../../../common/edit/editParams.ts';
import { isSecondaryWindow } from '../secondaryWindow.ts';
import { discardEditedPictures } from './editedPictures.ts';

/** The display paths whose stored edits change something. The main window deletes stored edits that change nothing. */
export async function findEditedPaths(): Promise<string[]> {
  const { vexaAPI } = window;
  const stored = await vexaAPI.editParamsListPaths();
  if (stored.length === 0) return stored;
  // Without the RAW defaults, an edit that changes nothing can't be recognised.
  const rawSettings = await vexaAPI.rawGetSettings().catch(() => null);
  if (!rawSettings) return stored;

  const empty = await vexaAPI.editParamsListEmpty(rawSettings);
  if (!isSecondaryWindow())
    void clearEmptyEdits(empty).catch((error) =>
      console.warn('[edit-params] Could not clear an empty edit:', error),
    );
  const emptyPaths = new Set(empty.map(({ filePath }) => filePath));
  return stored.filter((filePath) => !emptyPaths.has(filePath));
}

async function clearEmptyEdits(rows: readonly EditParamsRow[]): Promise<void> {
  for (const row of rows) {
    // The user may have edited it since.
    if (await window.vexaAPI.editParamsDelete(row.filePath, false, row))
      await discardEditedPictures(row.filePath);
  }
}
