// How much of the desktop one device can take up. A browser stays far below all of it.
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import { delay, Mutex, maxBy, sumBy } from 'es-toolkit';
import { LruCache } from '../../../common/base/lruCache.ts';
import { isCostlyToRead } from '../access/admission.ts';
import { sendFailure } from './answers.ts';
import { type Guard, visitorIn } from './guards.ts';

/** Each connection takes a file handle, and the desktop needs some itself. */
const MAX_CONNECTIONS = 200;
const MAX_CONNECTIONS_PER_ADDRESS = 50;
const MAX_REQUESTS_PER_ADDRESS = 100;
/** A phone that takes nothing of a large answer for so long has fallen asleep. */
const STALLED_MS = 30_000;

/**
 * Answers a function that takes one of an address's places. It answers how to give the place back, or null when none is
 * left.
 */
function createQuota(most: number) {
  const counts = new Map<string, number>();
  return (address: string): (() => void) | null => {
    const count = counts.get(address) ?? 0;
    if (count >= most) return null;
    counts.set(address, count + 1);
    return () => {
      const left = (counts.get(address) ?? 0) - 1;
      if (left > 0) counts.set(address, left);
      else counts.delete(address);
    };
  };
}

/** When there is no more room, a new connection takes the place of one of the device that has the most. */
export function limitConnections(server: Server): void {
  const byAddress = new Map<string, Set<Socket>>();
  server.on('connection', (connection: Socket) => {
    const address = connection.remoteAddress ?? '';
    const own = byAddress.get(address) ?? new Set();
    const isFull = sumBy([...byAddress.values()], ({ size }) => size) >= MAX_CONNECTIONS;
    const greediest = maxBy([...byAddress.values()], ({ size }) => size);
    if (own.size >= MAX_CONNECTIONS_PER_ADDRESS || (isFull && greediest === own)) {
      connection.destroy();
      return;
    }
    const [oldest] = isFull && greediest ? greediest : [];
    if (oldest) {
      greediest?.delete(oldest);
      oldest.destroy();
    }
    byAddress.set(address, own.add(connection));
    connection.once('close', () => {
      own.delete(connection);
      if (own.size === 0) byAddress.delete(address);
    });
  });
}

/** Lets each device do so much at once, and then so much a second. Resolves when it may go on. */
export function createPace({ atOnce, perSecond }: { atOnce: number; perSecond: number }) {
  const paidUntil = new LruCache<number>(() => 1000);
  return async (address: string, amount = 1): Promise<void> => {
    const earliest = performance.now() - (1000 * atOnce) / perSecond;
    const until = Math.max(paidUntil.get(address) ?? 0, earliest) + (1000 * amount) / perSecond;
    paidUntil.set(address, until);
    const waitMs = until - performance.now();
    if (waitMs > 0) await delay(waitMs);
  };
}

/**
 * Limiting connections is not enough: one connection can carry thousands of requests at once, and a request is worked
 * on also after its sender has left.
 */
export function limitRequests(answer: (request: IncomingMessage, response: ServerResponse) => Promise<void>) {
  const take = createQuota(MAX_REQUESTS_PER_ADDRESS);
  return (request: IncomingMessage, response: ServerResponse): void => {
    const { socket } = request;
    if (isCostlyToRead(request)) {
      response.writeHead(400, { connection: 'close' }).end();
      return;
    }
    const giveBack = !socket.destroyed && take(socket.remoteAddress ?? '');
    if (giveBack) void holdUntilSent(socket, response, () => answer(request, response), giveBack);
    else socket.destroy();
  };
}

/** For answers that are large or slow to make. A device gets the next when it has taken the last, if it still waits. */
export function oneAtATime(): Guard {
  const turnsByAddress = new LruCache<Mutex>(() => 1000);
  return async (context, next) => {
    const { address } = visitorIn(context);
    const { socket } = context.env.incoming;
    const turns = turnsByAddress.get(address) ?? new Mutex();
    turnsByAddress.set(address, turns);
    await turns.acquire();
    if (socket.destroyed) {
      turns.release();
      return sendFailure(408, 'The request was given up');
    }
    await holdUntilSent(socket, context.env.outgoing, next, () => turns.release());
    socket.setTimeout(STALLED_MS);
    return context.res;
  };
}

/** Calls `release` when the route has ended and its answer has left, or never will. */
async function holdUntilSent(
  socket: Socket,
  response: ServerResponse,
  route: () => Promise<void>,
  release: () => void,
): Promise<void> {
  const { promise: gone, resolve } = Promise.withResolvers<void>();
  const onClose = () => resolve();
  response.once('close', onClose);
  // An answer that waits behind another one is not told when their connection closes.
  socket.setMaxListeners(0).once('close', onClose);
  try {
    await route();
  } finally {
    void gone.then(() => {
      socket.off('close', onClose);
      release();
    });
  }
}
