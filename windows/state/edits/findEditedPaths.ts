import { forEachConcurrent } from '../../../common/base/forEachConcurrent.ts';
import type { EditParamsRow } from '../../../common/edit/editParams.ts';
import { isLegacyDefaultLikeEditRow } from '../../../common/edit/storedEdit.ts';
import { isSecondaryWindow } from '../secondaryWindow.ts';
import { discardEditedPictures } from './editedPictures.ts';

const READ_CONCURRENCY = 8;

/** The display paths whose stored edits change something. The main window clears the others. */
export async function findEditedPaths(): Promise<string[]> {
  const { vexaAPI } = window;
  const stored = await vexaAPI.editParamsListPaths();
  if (stored.length === 0) return stored;
  const rawSettings = await vexaAPI.rawGetSettings().catch(() => null);
  // Without the RAW defaults, a row that changes nothing can't be recognised.
  if (!rawSettings) return stored;

  const stale = new Map<string, EditParamsRow | null>();
  await forEachConcurrent(READ_CONCURRENCY, stored, async (filePath) => {
    const row = await vexaAPI.editParamsGet(filePath);
    if (isLegacyDefaultLikeEditRow(row, rawSettings)) stale.set(filePath, row);
  });
  if (!isSecondaryWindow())
    void forEachConcurrent(1, [...stale], async ([filePath, row]) => {
      // The user may have edited it since.
      if (await vexaAPI.editParamsDelete(filePath, false, row)) await discardEditedPictures(filePath);
    }).catch((error) => console.warn('[edit-params] Could not clear an empty edit:', error));
  return stored.filter((filePath) => !stale.has(filePath));
}
