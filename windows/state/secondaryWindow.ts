/** Whether this is the page of the preview window, which is also that of the hidden editor. */
export function isSecondaryWindow(): boolean {
  return globalThis.location?.pathname.endsWith('/preview.html') ?? false;
}
