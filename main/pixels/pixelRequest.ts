import { setImmediate as nextTurn } from 'node:timers/promises';
import { PIXEL_ADDRESS_PREFIX } from '../../common/decoding/pixelTicket.ts';
import { closeTransfer, findTransfer, ownerOf } from './tickets.ts';

const PIECE_BYTES = 4 * 2 ** 20;
const HEADERS = { 'access-control-allow-origin': '*', 'cache-control': 'no-store' };

/** Answers a request of the media scheme that names a ticket. Null for all others. */
export function answerPixelRequest(request: Request): Response | Promise<Response> | null {
  const token = tokenIn(request.url);
  if (token === null) return null;
  return request.method === 'POST' ? receivePiece(token, request) : sendAll(token);
}

/** Whether the address names a ticket that was given to another window than the one that asks. */
export function namesForeignTicket(url: string, pageId: number | undefined): boolean {
  const owner = ownerOf(tokenIn(url) ?? '');
  return owner !== undefined && owner.id !== pageId;
}

function tokenIn(url: string): string | null {
  const name = new URL(url).pathname.slice(1);
  return name.startsWith(PIXEL_ADDRESS_PREFIX) ? name.slice(PIXEL_ADDRESS_PREFIX.length) : null;
}

const answerWith = (status: number) => new Response(null, { status, headers: HEADERS });

function sendAll(token: string): Response {
  const bytes = findTransfer(token, 'to-window')?.bytes;
  if (!bytes) return answerWith(404);
  closeTransfer(token);

  let position = 0;
  const pull = async (content: ReadableStreamDefaultController<Uint8Array>) => {
    // A window that reads as fast as we write must not hold the event loop.
    await nextTurn();
    if (position >= bytes.length) return content.close();
    content.enqueue(bytes.subarray(position, position + PIECE_BYTES));
    position += PIECE_BYTES;
  };
  const headers = {
    ...HEADERS,
    'content-type': 'application/octet-stream',
    'content-length': String(bytes.length),
  };
  return new Response(new ReadableStream({ pull }), { headers });
}

/** A window sends its pieces one after another, in their order. */
async function receivePiece(token: string, { body }: Request): Promise<Response> {
  const transfer = findTransfer(token, 'from-window');
  if (!transfer || !body) return answerWith(404);
  transfer.expiry.refresh();
  for await (const part of body) {
    if (transfer.received + part.length > transfer.bytes.length) {
      closeTransfer(token);
      return answerWith(413);
    }
    transfer.bytes.set(part, transfer.received);
    transfer.received += part.length;
  }
  return answerWith(204);
}
