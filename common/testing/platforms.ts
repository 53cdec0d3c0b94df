// For tests that also run on Windows, and on Windows' Node under Wine (`npm run test:windows`).
import path from 'node:path';

export const isWindows = process.platform === 'win32';
const isWine = process.env.KIVOMA_UNDER_WINE === '1';

/** Wine says that it has made a symbolic link or a junction, but makes none. */
export const canMakeLinks = !isWine;

/** Node's `fetch` gets no connection under Wine. */
export const canFetch = !isWine;

/** Windows starts no script as a program. */
export const canRunShellScripts = !isWindows;

/** A path as tests write it on every system. */
export const withSlashes = (anyPath: string) => anyPath.replaceAll(path.sep, '/');

/** Windows gives a file that was only made longer all its room, so none can stand for a cloud service's placeholder. */
export const canMakeHoles = !isWindows;
