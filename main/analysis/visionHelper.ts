import type { VisionAnswer, VisionQuestion, VisionResults } from '../../helpers/vision/messages.ts';
import { HelperPool, helperScript } from '../programs/index.ts';

/** Only a helper that hangs takes so long. */
const TIMEOUT_MS = 120_000;

/** One process, so requests are served in their order. It stays for a session of retouching, pauses included. */
const helper = new HelperPool<VisionQuestion, VisionAnswer>(helperScript('vision'), {
  size: 1,
  idleMs: 15 * 60_000,
});

/** A library that did not load is not tried again: each try may keep the user waiting for half a minute. */
let loadFailure: string | undefined;

/** Starts the helper when it does not run, also after it has crashed. Rejects with a text that says what failed. */
export function askVision<Question extends VisionQuestion>(
  question: Question,
): Promise<VisionResults[Question['task']]>;
export async function askVision(question: VisionQuestion): Promise<unknown> {
  if (loadFailure) throw new Error(loadFailure);
  const answer = await helper.ask(question, { timeoutMs: TIMEOUT_MS });
  if (answer.ok) return answer.result;
  if (answer.failedAt === 'load') loadFailure = answer.error;
  throw new Error(answer.error);
}

export const millisecondsSince = (start: number) => Math.round(performance.now() - start);
