declare global {
  interface Window {
    /** Put there by the preload: only it may ask where a file lies. */
    readonly pathOfFile: (file: File) => string;
  }
}

/** Where files lie that the user has dropped or pasted. What is not on disk is left out. */
export async function pathsOf(files: Iterable<File>): Promise<string[]> {
  const paths = (await window.__localShell?.pathsOf(files)) ?? Array.from(files, window.pathOfFile);
  return paths.filter(Boolean);
}
