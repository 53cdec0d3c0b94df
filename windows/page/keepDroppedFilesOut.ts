/** A file that is dropped where nobody takes it would be opened in place of the page. */
export function keepDroppedFilesOut(): void {
  const keepOut = (event: DragEvent) => {
    if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'none';
  };
  window.addEventListener('dragover', keepOut);
  window.addEventListener('drop', keepOut);
}
