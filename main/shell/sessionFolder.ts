// Where Chromium keeps its own files. Left to itself it uses the user-data folder, and on macOS and Windows its
// "Cache", which it may empty at a start, is then the same folder as our "cache", which holds the library.
import { cpSync, existsSync, mkdirSync } from 'node:fs';
import path from 'node:path';

/** What earlier versions kept in the user-data folder: on Windows the key to sign-ins, and what pages have stored. */
const TAKEN_ALONG = ['Local State', 'Local Storage'];

/** Makes the folder. A failure is only logged: where nothing can be written, the start tells the user so. */
export function prepareSessionFolder(userData: string): string {
  const folder = path.join(userData, 'chromium');
  if (existsSync(folder)) return folder;
  try {
    mkdirSync(folder, { recursive: true });
    for (const name of TAKEN_ALONG) {
      const earlier = path.join(userData, name);
      if (existsSync(earlier)) cpSync(earlier, path.join(folder, name), { recursive: true });
    }
  } catch (error) {
    console.warn(`[start] ${folder} could not be prepared:`, error);
  }
  return folder;
}
