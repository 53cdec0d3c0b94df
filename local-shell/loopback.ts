// The server through which pages reach the main process. It listens on this machine only, under a host name that
// holds a secret, and answers nobody who doesn't know it: no other program, no page of another browser.
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';

const secret = randomBytes(16).toString('hex');
/** Every name under it leads to this machine, see `chromium.ts`. */
export const LOOPBACK_DOMAIN = `${secret}.localhost`;

// Importing node:http would load its WebSocket client, too, for which the browser would have to wait.
const server = process.getBuiltinModule('node:http').createServer();
server.unref();

export async function startLoopback(): Promise<void> {
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
}

const port = () => (server.address() as AddressInfo).port;

/** The origin of one of the names that we answer: a scheme of the application, or a service of the shell. */
export const loopbackOrigin = (name: string) => `http://${name}.${LOOPBACK_DOMAIN}:${port()}`;

/** `kivoma-app://app/main.html` as pages see it. Addresses of other schemes stay as they are. */
export function toLoopback(address: string): string {
  const [, scheme = '', rest = ''] = /^([a-z][a-z0-9-]*):\/\/(.*)$/is.exec(address) ?? [];
  return services.has(scheme) ? `${loopbackOrigin(scheme)}/${rest}` : address;
}

/** The way back: an address that a page sees, in the application's own form. */
export function toOwnAddress(address: string): string {
  const [, scheme, rest = ''] =
    new RegExp(`^http://([^./]+)\\.${LOOPBACK_DOMAIN}:\\d+/?(.*)$`, 's').exec(address) ?? [];
  return scheme ? `${scheme}://${rest}` : address;
}

type Answer = (request: IncomingMessage, response: ServerResponse) => void;
const services = new Map<string, Answer>();

export function serve(name: string, answer: Answer): void {
  services.set(name, answer);
}

/** Origins of pages that the application itself loads from elsewhere, such as a page server in development. */
const trustedOrigins = new Set<string>();

export const trustOrigin = (address: string) => void trustedOrigins.add(new URL(address).origin);

const isTrusted = (origin: string) =>
  trustedOrigins.has(origin) || [...services.keys()].some((name) => loopbackOrigin(name) === origin);

/** The name that was asked for, if this request may be answered. */
function serviceAskedFor({ headers: { host, origin } }: IncomingMessage): string | undefined {
  if (origin !== undefined && !isTrusted(origin)) return undefined;
  const name = host?.split('.')[0] ?? '';
  return `http://${host}` === loopbackOrigin(name) ? name : undefined;
}

server.on('request', (request, response) => {
  const answer = services.get(serviceAskedFor(request) ?? '');
  if (answer) answer(request, response);
  else response.writeHead(403).end();
});

/** Takes over the connections that pages open to the bridge. Only browsers send an origin, and always do. */
export function onBridgeConnection(
  connect: (request: IncomingMessage, socket: Duplex, head: Buffer) => void,
): void {
  server.on('upgrade', (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    if (request.headers.origin && serviceAskedFor(request) === 'bridge') connect(request, socket, head);
    else socket.destroy();
  });
}
