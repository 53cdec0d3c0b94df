/** A file that is dropped where nobody takes it would otherwise be opened in place of the page. */
export function keepDroppedFilesOut(): void {
  const keepOut = (event: DragEvent) => {
    if (event.dataTransfer?.types.includes('Files')) event.preventDefault();
  };
  window.addEventListener('dragover', keepOut);
  window.addEventListener('drop', keepOut);
}
