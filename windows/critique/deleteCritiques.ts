import type { CommandContext } from '../commands/index.ts';
import { showConfirm } from '../dialogs/index.ts';

/**
 * Deletes the critiques of the original pictures. Critiques of edits stay, and so do the marks that they give to
 * stills.
 */
export async function deleteCritiques({ store, targets }: CommandContext): Promise<void> {
  const filePaths = targets.filter((filePath) => store.critiquedFilePaths.has(filePath));
  if (filePaths.length === 0) return;
  const isWanted = await showConfirm({
    text: (t) => t('file.deleteCritiqueConfirm', { count: filePaths.length }),
    action: 'common.delete',
    isIrreversible: true,
  });
  if (!isWanted) return;
  for (const filePath of filePaths) {
    const answer = await window.vexaAPI.photoReviewDelete(filePath);
    if (!answer.ok) console.warn(`[critique] ${filePath}: ${answer.error}`);
  }
  await store.refreshCritiquedFilePaths();
}
