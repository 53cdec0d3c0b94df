/**
 * What a page finds as `window.__localShell`, and only in the local shell. It says where things are that Electron would
 * serve or know by itself. Each of its members is read in one place of the pages.
 */
export interface PageApi {
  /** In place of `kivoma-video://media/`, to be followed by an encoded path. */
  readonly mediaBase: string;
}
