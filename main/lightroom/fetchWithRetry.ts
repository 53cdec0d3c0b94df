import { messageOf } from '../../common/base/errors.ts';
import type { LightroomHost } from './host.ts';

const RETRYABLE_STATUSES = [500, 502, 503, 504];
const MAX_LR_RETRIES = 3;
const FIRST_WAIT_MS = 500;

/** `makeRequest` is called for each attempt, since a body that streams can be sent only once. */
export async function fetchWithRetry(
  host: LightroomHost,
  address: string,
  makeRequest: () => RequestInit,
): Promise<Response> {
  for (let attempt = 1; ; attempt++) {
    const isLast = attempt === MAX_LR_RETRIES;
    try {
      const reply = await fetch(address, makeRequest());
      if (isLast || !RETRYABLE_STATUSES.includes(reply.status)) return reply;
      await reply.body?.cancel();
    } catch (error) {
      if (isLast) throw withReason(error);
    }
    await host.wait(FIRST_WAIT_MS * 2 ** (attempt - 1));
  }
}

/** By itself, a network error says no more than "fetch failed". */
function withReason(error: unknown): unknown {
  if (!(error instanceof Error && error.cause)) return error;
  return new Error(`${error.message}: ${messageOf(error.cause)}`, { cause: error });
}

/** Of a refusal, whose status says enough where the text can't be read. */
export const textOfRefusal = (reply: Response) => reply.text().catch(() => '');
