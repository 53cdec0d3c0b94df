import { setTimeout } from 'node:timers/promises';
import { SharedWork } from '../../common/base/sharedWork.ts';
import { volumeSystem } from './system.ts';

/** A question to a dead share holds one of the few threads for file work, so it is not asked again meanwhile. */
const asking = new SharedWork<boolean | undefined>();

/**
 * True when there is something at the path, false when there surely is nothing, undefined when it cannot be told:
 * no permission, a failing disk, or no answer in time. Records may be dropped or moved away only upon `false`.
 */
export function pathExists(path: string, limitMs = 2000): Promise<boolean | undefined> {
  return Promise.race([asking.do(path, () => ask(path)), setTimeout(limitMs, undefined, { ref: false })]);
}

async function ask(path: string): Promise<boolean | undefined> {
  try {
    await volumeSystem().access(path);
    return true;
  } catch (error) {
    const isMissing =
      error instanceof Error && 'code' in error && /^(ENOENT|ENOTDIR)$/.test(String(error.code));
    return isMissing ? false : undefined;
  }
}
