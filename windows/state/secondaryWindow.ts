/** Whether this is the preview window's page, which the hidden worker of the phone's editor shows too. */
export function isSecondaryWindow(): boolean {
  return globalThis.location?.pathname.endsWith('/preview.html') ?? false;
}
