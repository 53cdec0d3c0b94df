declare global {
  interface Window {
    /** Only there while the local shell stands in for Electron: it serves our schemes over loopback. */
    readonly __localShell?: { readonly mediaBase: string };
  }
}

/** The address under which a page shows a picture, plays a clip or reads its pixels. */
export const mediaUrl = (path: string) =>
  (window.__localShell?.mediaBase ?? 'kivoma-video://media/') + encodeURIComponent(path);
