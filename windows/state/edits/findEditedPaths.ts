import { forEachConcurrent } from '../../../common/base/forEachConcurrent.ts';
import { isLegacyDefaultLikeEditRow } from '../../../common/edit/storedEdit.ts';
import { isSecondaryWindow } from '../secondaryWindow.ts';
import { clearSavedEdit } from './clearSavedEdit.ts';

const READ_CONCURRENCY = 8;

/** The display paths whose stored edits change something. The main window clears the others. */
export async function findEditedPaths(): Promise<string[]> {
  const { vexaAPI } = window;
  const stored = await vexaAPI.editParamsListPaths();
  if (stored.length === 0) return stored;
  const rawSettings = await vexaAPI.rawGetSettings().catch(() => null);
  // Without the RAW defaults, a row that changes nothing can't be recognised.
  if (!rawSettings) return stored;

  const isStale = async (filePath: string) =>
    isLegacyDefaultLikeEditRow(await vexaAPI.editParamsGet(filePath), rawSettings);
  const stale = new Set<string>();
  await forEachConcurrent(READ_CONCURRENCY, stored, async (filePath) => {
    if (await isStale(filePath)) stale.add(filePath);
  });
  if (!isSecondaryWindow())
    void forEachConcurrent(1, [...stale], async (filePath) => {
      // The user may have edited it since.
      if (await isStale(filePath)) await clearSavedEdit(filePath);
    }).catch((error) => console.warn('[edit-params] Could not clear an empty edit:', error));
  return stored.filter((filePath) => !stale.has(filePath));
}
