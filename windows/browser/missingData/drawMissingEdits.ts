import { afterHydration } from '../../state/index.ts';

/** Draws the edit of a photo again when another program has written into the photo. Returns its cleanup. */
export const drawMissingEdits = (): (() => void) =>
  window.vexaAPI.onEditedThumbnailLost(
    afterHydration((filePath) => {
      import('../../editor/index.ts')
        .then(({ drawStoredEdit }) => drawStoredEdit(filePath))
        .catch((error) => console.warn(`[post-scan] the edit of ${filePath} could not be drawn:`, error));
    }),
  );
