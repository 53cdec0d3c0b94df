/**
 * What a page finds as `window.__localShell`, and only in the local shell. It says where things are that Electron would
 * serve or know by itself. Each of its members is read in one place of the pages.
 */
export interface PageApi {
  /** In place of `kivoma-video://media/`, to be followed by an encoded path. */
  readonly mediaBase: string;
  /** The paths of files that the user dropped, pasted or chose; an empty text for what is not on disk. */
  pathsOf(files: Iterable<object>): Promise<string[]>;
  /** The shell's own: the file whose path is being looked up. */
  readonly fileInQuestion: (fileNumber: number) => object | undefined;
}
