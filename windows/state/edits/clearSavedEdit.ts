/** Forgets the edit of a file or variant, and has its thumbnail made from the original again. */
export async function clearSavedEdit(displayPath: string): Promise<void> {
  await window.vexaAPI.editParamsDelete(displayPath);
  await deleteEditedPreview(displayPath);
  await window.vexaAPI.regenerateThumbnails([displayPath]);
}

/** There may be none. */
export async function deleteEditedPreview(displayPath: string): Promise<void> {
  try {
    await window.vexaAPI.exportDeleteEditedPreview(displayPath);
  } catch (error) {
    console.warn('[edit-params] Could not delete an edited preview:', error);
  }
}
