import { messageOf } from '../../common/base/errors.ts';
import { HelperBridge, isMacOSTahoeOrLater } from '../helperBridge/index.ts';
import { programPath } from '../programs/index.ts';

const NOT_RUNNING = 'AI helper not running';
const EXITED = 'AI helper process exited';
const TIMED_OUT = 'AI helper timeout';

export const aiBridge = new HelperBridge({
  program: 'ai-helper',
  name: 'AI helper',
  logTag: '[ai-bridge]',
  failures: {
    notRunning: NOT_RUNNING,
    refused: 'AI helper error',
    exited: EXITED,
    stopped: 'AI helper stopped',
    timedOut: (command) => `${TIMED_OUT} (${command})`,
  },
});

/** Whether this computer could use the AI helper, but lacks the program. */
export const isAIHelperMissing = () => isMacOSTahoeOrLater() && !programPath('ai-helper');

/** Starts the helper where needed. If it has died, or hangs over a picture, a new one gets one more try. */
export async function sendAICommand(command: string, params?: object, timeoutMs?: number): Promise<unknown> {
  if (!aiBridge.start()) throw new Error(NOT_RUNNING);
  try {
    return await aiBridge.send(command, params, timeoutMs);
  } catch (error) {
    const curable = [NOT_RUNNING, EXITED, ...(command === 'analyze-image' ? [TIMED_OUT] : [])];
    if (!curable.some((failure) => messageOf(error).includes(failure))) throw error;
    aiBridge.stop();
    if (!aiBridge.start()) throw error;
    return aiBridge.send(command, params, timeoutMs);
  }
}
