// Calls of the Lightroom partner API.
import { fetchWithRetry } from './fetchWithRetry.ts';
import type { LightroomHost } from './host.ts';
import type { ServiceRequest } from './sendRequest.ts';
import { getApiKey } from './settings.ts';
import { ensureValidToken } from './tokens.ts';

/** The service puts it before its JSON, so that no web page can run a reply as a script. */
const GUARD = /^\s*while\s*\(\s*1\s*\)\s*\{\s*\}/;

export class LightroomApiError extends Error {
  override readonly name = 'LightroomApiError';
  readonly status: number;
  readonly body: string;

  constructor(failure: string, status: number, body: string) {
    super(`${failure} ${status}: ${body}`);
    this.status = status;
    this.body = body;
  }
}

export const hasStatus = (error: unknown, status: number) =>
  error instanceof LightroomApiError && error.status === status;

/** Answers the reply's JSON; null when it has none. `failure` begins the message of a refusal. */
export async function lrFetch(
  host: LightroomHost,
  path: string,
  makeRequest: () => ServiceRequest = () => ({}),
  failure = 'Lightroom API',
): Promise<unknown> {
  const credentials = { Authorization: `Bearer ${await ensureValidToken(host)}`, 'x-api-key': getApiKey() };
  const reply = await fetchWithRetry(host, host.apiBase + path, () => {
    const request = makeRequest();
    return { ...request, headers: { ...credentials, ...request.headers } };
  });
  if (!reply.ok) throw new LightroomApiError(failure, reply.status, reply.text);

  const json = reply.text.replace(GUARD, '').trim();
  return json && reply.contentType.includes('application/json') ? JSON.parse(json) : null;
}
