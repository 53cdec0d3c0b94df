/** Has the preview and the thumbnail of an edit give way to those of the original. */
export async function discardEditedPictures(displayPath: string): Promise<void> {
  await deleteEditedPreview(displayPath);
  await window.vexaAPI.regenerateThumbnails([displayPath]);
}

/** Deletes the stored preview of an edit, if there is one. */
export async function deleteEditedPreview(displayPath: string): Promise<void> {
  try {
    const answer = await window.vexaAPI.exportDeleteEditedPreview(displayPath);
    if (!answer.ok) throw new Error(answer.error);
  } catch (error) {
    console.warn('[edit-params] Could not delete an edited preview:', error);
  }
}
