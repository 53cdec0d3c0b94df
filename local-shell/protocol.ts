// The application's own schemes. The browser can't be taught one from outside, so the answers of their handlers
// are served over loopback.
import type { IncomingMessage, ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';
import type { CustomScheme, Protocol } from 'electron';
import { contentPolicyFor } from './contentPolicy.ts';
import { loopbackOrigin, serve, toLoopback, toOwnAddress } from './loopback.ts';
import { isRefused } from './session.ts';

const schemes = new Map<string, CustomScheme['privileges']>();

export const protocol: Pick<Protocol, 'registerSchemesAsPrivileged' | 'handle'> = {
  registerSchemesAsPrivileged(given) {
    for (const { scheme, privileges } of given) schemes.set(scheme, privileges);
  },
  handle(scheme, answer) {
    if (!schemes.has(scheme)) schemes.set(scheme, {});
    serve(scheme, (request, response) => {
      // Asked for by browsers only.
      if (request.url === '/favicon.ico') response.writeHead(204).end();
      else void forward(request, response, answer);
    });
  },
};

type Handler = Parameters<Protocol['handle']>[1];

async function forward(request: IncomingMessage, response: ServerResponse, handler: Handler): Promise<void> {
  const gone = new AbortController();
  response.once('close', () => gone.abort());
  try {
    const ownRequest = asOwnRequest(request, gone.signal);
    if (await isRefused(ownRequest)) return void response.destroy();
    const answer = await handler(ownRequest);
    response.writeHead(answer.status, asLoopbackHeaders(answer.headers));
    if (!answer.body) return void response.end();
    // Waits while the page does, and cancels the body when the page has lost interest.
    await pipeline(Readable.fromWeb(answer.body as ReadableStream), response);
  } catch (error) {
    if (!gone.signal.aborted) console.error(`No answer to ${request.url}:`, error);
    response.destroy();
  }
}

function asOwnRequest(request: IncomingMessage, signal: AbortSignal): Request {
  const { method = 'GET', headers: given, url = '/' } = request;
  const headers = new Headers();
  for (const [name, value] of Object.entries(given))
    if (name !== 'host' && name !== 'connection') headers.set(name, toOwnAddress(String(value)));

  const hasBody = method !== 'GET' && method !== 'HEAD';
  const body = hasBody ? { body: Readable.toWeb(request), duplex: 'half' as const } : {};
  return new Request(toOwnAddress(`http://${given.host}${url}`), { method, headers, signal, ...body });
}

/** Headers that name addresses of our schemes name them as the page knows them. */
function asLoopbackHeaders(headers: Headers): [string, string][] {
  return [...headers].map(([name, value]) => {
    if (name.startsWith('content-security-policy')) return [name, contentPolicyFor(value, policyOrigins())];
    if (name === 'access-control-allow-origin' && value.includes('://'))
      return [name, new URL(toLoopback(value)).origin];
    return [name, name === 'location' ? toLoopback(value) : value];
  });
}

const policyOrigins = () => ({
  originOf: (scheme: string) => (schemes.has(scheme) ? loopbackOrigin(scheme) : undefined),
  exempt: [...schemes].flatMap(([scheme, privileges]) =>
    privileges?.bypassCSP ? [loopbackOrigin(scheme)] : [],
  ),
  bridge: loopbackOrigin('bridge').replace('http', 'ws'),
});
