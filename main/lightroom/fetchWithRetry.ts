import type { LightroomHost } from './host.ts';
import { type ServiceReply, type ServiceRequest, sendRequest } from './sendRequest.ts';

const RETRYABLE_STATUSES = [500, 502, 503, 504];
const MAX_LR_RETRIES = 3;
const FIRST_WAIT_MS = 500;

/** `makeRequest` is called for each attempt, since a body that streams can be sent only once. */
export async function fetchWithRetry(
  host: LightroomHost,
  address: string,
  makeRequest: () => ServiceRequest,
): Promise<ServiceReply> {
  for (let attempt = 1; ; attempt++) {
    const isLast = attempt === MAX_LR_RETRIES;
    try {
      const reply = await sendRequest(address, makeRequest(), await host.resolveProxy(address));
      if (isLast || !RETRYABLE_STATUSES.includes(reply.status)) return reply;
    } catch (error) {
      if (isLast) throw withReason(error);
    }
    await host.wait(FIRST_WAIT_MS * 2 ** (attempt - 1));
  }
}

/** When each of a server's addresses has failed, the error that gathers them has no message of its own. */
const withReason = (error: unknown): unknown => (error instanceof AggregateError ? error.errors[0] : error);
