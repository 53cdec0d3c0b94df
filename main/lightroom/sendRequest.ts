// Neither fetch will do for an upload: Node's knows nothing of the system's proxy, and Electron's holds a body of known
// length in memory whole.
import type { IncomingMessage } from 'node:http';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';

/** How long a connection may carry nothing. The service takes its time over a large master. */
const SILENCE_TIMEOUT_MS = 300_000;

export interface ServiceRequest {
  method?: 'PUT' | 'POST';
  headers?: Record<string, string>;
  body?: string | AsyncIterable<Uint8Array>;
}

export interface ServiceReply {
  ok: boolean;
  status: number;
  contentType: string;
  text: string;
}

/** Rejects when no reply comes. `proxies` is the system's choice for the address, such as "PROXY a:8080; DIRECT". */
export async function sendRequest(
  address: string,
  { method, headers, body }: ServiceRequest,
  proxies: string,
): Promise<ServiceReply> {
  // Loaded only now, so that a start doesn't pay for it.
  const client = await (address.startsWith('https:') ? import('node:https') : import('node:http'));
  const proxy = firstWebProxy(proxies);
  const proxyEnv = { HTTP_PROXY: proxy, HTTPS_PROXY: proxy };
  // Without keep-alive, a server that refuses early hangs up at once, and its refusal is lost.
  const agent = proxy ? new client.Agent({ proxyEnv, keepAlive: true }) : undefined;
  const request = client.request(address, { method, headers, agent, timeout: SILENCE_TIMEOUT_MS });
  const response = Promise.withResolvers<IncomingMessage>();
  request.on('response', response.resolve).on('error', response.reject);
  request.on('timeout', () => request.destroy(new Error('The service does not answer')));
  const sent = typeof body === 'object' ? pipeline(body, request) : Promise.resolve(request.end(body));
  sent.catch(response.reject);
  try {
    const reply = await readReply(await response.promise);
    // A refusal may come early. A success counts only once every byte has left.
    if (reply.ok) await sent;
    return reply;
  } finally {
    if (!request.writableFinished) request.destroy();
    agent?.destroy();
  }
}

/** Node can't speak to a SOCKS proxy, so those are passed over. */
function firstWebProxy(proxies: string): string | undefined {
  const [, kind, place] = /(?:^|;)\s*(?:DIRECT|(PROXY|HTTPS)\s+([^;\s]+))/.exec(proxies) ?? [];
  return place && `${kind === 'HTTPS' ? 'https' : 'http'}://${place}`;
}

async function readReply(response: IncomingMessage): Promise<ServiceReply> {
  const status = response.statusCode ?? 0;
  const ok = status >= 200 && status < 300;
  // The status of a refusal says enough where its text can't be read.
  const said = await (ok ? text(response) : text(response).catch(() => ''));
  return { ok, status, contentType: response.headers['content-type'] ?? '', text: said };
}
