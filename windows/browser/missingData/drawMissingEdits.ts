import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { undrawnEdits } from '../../edit/index.ts';
import { afterHydration, useFileStore } from '../../state/index.ts';

/**
 * Draws edits that have lost their pictures, since another program has written into the photo, or that have none yet, since
 * their window was closed. Returns its cleanup.
 */
export function drawMissingEdits(): () => void {
  const drawLeft = afterHydration(() => undrawnEdits().filter(isInReach).forEach(draw));
  drawLeft();
  return combineDisposers([
    window.vexaAPI.onEditedThumbnailLost(afterHydration(draw)),
    window.vexaAPI.onPreviewClosed(drawLeft),
  ]);
}

async function draw(filePath: string): Promise<void> {
  try {
    const { drawStoredEdit } = await import('../../editor/index.ts');
    await drawStoredEdit(filePath);
  } catch (error) {
    console.warn(`[post-scan] the edit of ${filePath} could not be drawn:`, error);
  }
}

function isInReach(displayPath: string): boolean {
  const { files, resolveVariantSourcePath } = useFileStore.getState();
  const filePath = resolveVariantSourcePath(displayPath);
  return !files.find((file) => file.filePath === filePath)?.isOffline;
}
