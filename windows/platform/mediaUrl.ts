declare global {
  interface Window {
    /** Only there while the local shell stands in for Electron: it serves our schemes over loopback. */
    readonly __localShell?: {
      readonly mediaBase: string;
      /** An empty text for what is not on disk. */
      readonly pathsOf: (files: Iterable<File>) => Promise<string[]>;
    };
  }
}

/** The address under which a page shows a picture, plays a clip or reads its pixels. */
export const mediaUrl = (path: string) =>
  (window.__localShell?.mediaBase ?? 'kivoma-video://media/') + encodeURIComponent(path);
