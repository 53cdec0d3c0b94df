import path from 'node:path';

/** Most programs for Windows reach no file whose path is longer. Node does. */
const LONGEST = 259;

/** A path in the form in which every program can open it. Any other text stays as it is. */
export function openablePath(text: string, platform = process.platform): string {
  const isLongPath = platform === 'win32' && text.length > LONGEST && /^([a-z]:|\\\\(?!\?))/i.test(text);
  return isLongPath ? path.win32.toNamespacedPath(text) : text;
}
