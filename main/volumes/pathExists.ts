import { setTimeout } from 'node:timers/promises';
import { volumeSystem } from './system.ts';

const asked = new Map<string, Promise<boolean | undefined>>();

/**
 * True when there is something at the path, false when there surely is nothing, undefined when it cannot be told:
 * no permission, a failing disk, or no answer in time. Records may be dropped or moved away only upon `false`.
 */
export function pathExists(path: string, limitMs = 2000): Promise<boolean | undefined> {
  return Promise.race([answerOf(path), setTimeout(limitMs, undefined, { ref: false })]);
}

/** A question to a dead share holds one of the few threads for file work, so it is not asked again meanwhile. */
function answerOf(path: string): Promise<boolean | undefined> {
  const pending = asked.get(path);
  if (pending) return pending;
  const answer = ask(path).finally(() => asked.delete(path));
  asked.set(path, answer);
  return answer;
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
