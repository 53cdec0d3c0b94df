import { useFileStore } from '../../state/index.ts';

/**
 * Has the edits of photos drawn again whose thumbnails had to be made from the files themselves, as when another program
 * has written into them. Returns its cleanup.
 */
export function drawMissingEdits(): () => void {
  const waiting = new Set<string>();
  let isDrawing = false;

  /** One after the other, since each may be a whole decode. */
  async function drawAll(): Promise<void> {
    if (isDrawing) return;
    isDrawing = true;
    for (const filePath of waiting) {
      waiting.delete(filePath);
      await drawIfMissing(filePath).catch((error) =>
        console.warn(`[post-scan] the edit of ${filePath} could not be drawn:`, error),
      );
    }
    isDrawing = false;
  }

  const unsubscribe = window.vexaAPI.onThumbnailGenerated(({ filePath, success }) => {
    if (!success || !useFileStore.getState().editedFilePaths.has(filePath)) return;
    waiting.add(filePath);
    void drawAll();
  });
  return () => {
    unsubscribe();
    waiting.clear();
  };
}

async function drawIfMissing(filePath: string): Promise<void> {
  const preview = await window.vexaAPI.exportGetEditedPreview(filePath);
  if (preview.ok && preview.hasThumbnail) return;
  const { drawStoredEdit } = await import('../../editor/index.ts');
  await drawStoredEdit(filePath);
}
