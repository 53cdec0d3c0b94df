import { basename, dirname, join } from 'node:path';
import { hasErrorCode } from '../../common/base/errors.ts';
import { SingleFlight } from '../../common/base/singleFlight.ts';
import { withTimeLimit } from '../../common/base/withTimeLimit.ts';
import { askDisk } from './askDisk.ts';
import { volumeSystem } from './system.ts';

/** A question to a dead share keeps its thread, so it is not asked again meanwhile. */
const asking = new SingleFlight<boolean | undefined>();

/**
 * True when there is something at the path, false when there surely is nothing, undefined when it is unknown:
 * no permission, a failing disk, or no answer in time. Records may be dropped or moved away only upon `false`.
 */
export function pathExists(path: string, limitMs = 2000): Promise<boolean | undefined> {
  return withTimeLimit(
    limitMs,
    asking.run(path, () => findFile(path)),
  );
}

/** macOS 13 gives a file another name while its content is only in iCloud: `a.jpg` becomes `.a.jpg.icloud`. */
async function findFile(path: string): Promise<boolean | undefined> {
  const isThere = await ask(path);
  if (isThere !== false || volumeSystem().platform !== 'darwin') return isThere;
  return ask(join(dirname(path), `.${basename(path)}.icloud`));
}

async function ask(path: string): Promise<boolean | undefined> {
  try {
    await askDisk(path, () => volumeSystem().access(path));
    return true;
  } catch (error) {
    return hasErrorCode(error, 'ENOENT', 'ENOTDIR') ? false : undefined;
  }
}
