import { foldForSearch } from '../base/foldForSearch.ts';

/**
 * Whether a file name holds a pattern anywhere, in capitals or not. "*" stands for any characters, "?" for one. Each
 * part between stars is looked for once, from where the last one ended, so that no pattern takes long on any name.
 */
export function createNameMatcher(pattern: string): (fileName: string) => boolean {
  const parts = foldForSearch(pattern)
    .split('*')
    .filter(Boolean)
    .map((part) => new RegExp(part.replace(/[\\^$.+()[\]{}|/]/g, '\\$&').replaceAll('?', '.'), 'gisu'));

  return (fileName) => {
    // Most names are plain, and the pattern ignores letter case by itself.
    const name = /[^ -~]/.test(fileName) ? foldForSearch(fileName) : fileName;
    let end = 0;
    for (const part of parts) {
      part.lastIndex = end;
      if (!part.test(name)) return false;
      end = part.lastIndex;
    }
    return true;
  };
}
