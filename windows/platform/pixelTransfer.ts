// Large buffers travel beside the messages, through our media scheme; a message carries only their ticket.
import type { Outcome } from '../../common/base/outcome.ts';
import { PIXEL_ADDRESS_PREFIX, type PixelTicket } from '../../common/decoding/pixelTicket.ts';
import { mediaUrl } from './mediaUrl.ts';
import { readBytes } from './readBytes.ts';

/** A request's body is copied in one go, in both processes. */
const PIECE_BYTES = 8 * 2 ** 20;

const addressOf = ({ token }: PixelTicket) => mediaUrl(PIXEL_ADDRESS_PREFIX + token);

type WithPixels<Answer> = Omit<Answer, 'pixels'> & { ok: true; pixelData: Uint8Array<ArrayBuffer> };

/** The answer of a decode with its `pixelData`. Rejects only when the request does, or the signal is aborted. */
export async function withPixels<Answer extends { ok: true; pixels: PixelTicket }>(
  asked: Promise<Outcome<Answer>>,
  signal?: AbortSignal,
  read = readBytes,
): Promise<Outcome<WithPixels<Answer>>> {
  const answer = await asked;
  if (!answer.ok) return answer;
  const { pixels, ...description } = answer;
  try {
    return { ...description, ok: true, pixelData: await receivePixels(pixels, signal, read) };
  } catch (error) {
    signal?.throwIfAborted();
    return { ok: false, error: String(error) };
  }
}

/** Fetches what the main process has offered, into one buffer of its own. */
export async function receivePixels(
  ticket: PixelTicket,
  signal?: AbortSignal,
  read = readBytes,
): Promise<Uint8Array<ArrayBuffer>> {
  if (signal?.aborted) window.vexaAPI.pixelsDiscard(ticket);
  return read(addressOf(ticket), ticket.byteLength, signal);
}

/** Hands samples of any kind to the main process. The ticket goes into the request that uses them. */
export async function sendPixels(samples: ArrayBufferView, signal?: AbortSignal): Promise<PixelTicket> {
  const bytes = new Uint8Array(samples.buffer, samples.byteOffset, samples.byteLength);
  const ticket = await window.vexaAPI.pixelsReserve(bytes.length);
  try {
    for (let start = 0; start < bytes.length; start += PIECE_BYTES) {
      const body = bytes.slice(start, start + PIECE_BYTES);
      const { ok } = await fetch(addressOf(ticket), { method: 'POST', body, signal });
      if (!ok) throw new Error('The main process did not take the pixels');
    }
    return ticket;
  } catch (error) {
    window.vexaAPI.pixelsDiscard(ticket);
    throw error;
  }
}
