import { hasErrorCode, messageOf } from '../../common/base/errors.ts';
import { getCurrentTroubleMessages } from '../i18n/index.ts';
import type { LightroomHost } from './host.ts';
import { type ServiceReply, type ServiceRequest, sendRequest } from './sendRequest.ts';

const RETRYABLE_STATUSES = [500, 502, 503, 504];
const MAX_LR_RETRIES = 3;
const FIRST_WAIT_MS = 500;
const NO_CONNECTION = [
  ...['ENOTFOUND', 'EAI_AGAIN', 'ENETUNREACH', 'EHOSTUNREACH'],
  ...['ECONNREFUSED', 'ECONNRESET', 'ETIMEDOUT', 'EPIPE'],
];

export class UnreachableError extends Error {
  override readonly name = 'UnreachableError';
}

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
      if (isLast) throw inPlainWords(error);
    }
    await host.wait(FIRST_WAIT_MS * 2 ** (attempt - 1));
  }
}

function inPlainWords(error: unknown): unknown {
  // When each of a server's addresses has failed, the error that gathers them has no message of its own.
  const reason: unknown = error instanceof AggregateError ? error.errors[0] : error;
  if (!hasErrorCode(reason, ...NO_CONNECTION)) return reason;
  console.warn('[lightroom]', messageOf(reason));
  return new UnreachableError(getCurrentTroubleMessages().lightroomUnreachable);
}
