/** Where the maker publishes releases. Nothing else is ever opened as a download page. */
export interface ReleaseSites {
  /** The HTTPS address, ending in "/Kivoma/", below which the manifests and the download page lie. */
  readonly website: string;
  /** The HTTPS address of the shared folder with the macOS version. */
  readonly macDownloads: string;
}

/** To be filled in by who publishes the application: while they are empty, no update is looked for. */
export const releaseSites: ReleaseSites = { website: '', macDownloads: '' };

/** The file that names the platform's latest version, and the page to download it from. */
export function getAppUpdateConfig(platform: NodeJS.Platform, { website, macDownloads }: ReleaseSites) {
  if (platform === 'darwin') return { manifest: `${website}latest-mac.json`, downloadPage: macDownloads };
  if (platform === 'win32')
    return { manifest: `${website}latest-win.json`, downloadPage: `${website}download.html#windows` };
  return { manifest: `${website}latest.json`, downloadPage: `${website}download.html` };
}

export function isOfficialDownloadUrl(
  value: unknown,
  { website, macDownloads }: ReleaseSites,
): value is string {
  const address = typeof value === 'string' ? URL.parse(value) : null;
  if (address?.protocol !== 'https:' || address.username || address.password) return false;
  const drive = URL.parse(macDownloads);
  return (
    (address.host === URL.parse(website)?.host && address.pathname.startsWith('/Kivoma/')) ||
    (address.host === drive?.host && address.pathname === drive.pathname)
  );
}
