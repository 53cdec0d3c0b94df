import { randomUUID } from 'node:crypto';
import { handle, listen, type Page } from '../../bridge/main/index.ts';
import type { PixelTicket, Ticketed } from '../../common/decoding/pixelTicket.ts';

export interface Transfer {
  readonly page: Page;
  readonly bytes: Uint8Array;
  readonly direction: 'to-window' | 'from-window';
  /** How many of the bytes a window has sent so far. */
  received: number;
  readonly expiry: NodeJS.Timeout;
}

/** A window that was reloaded never comes for its buffer. */
const IDLE_MS = 60_000;
const MAX_BYTES = 2 ** 31;

const transfers = new Map<string, Transfer>();

export function registerPixelTransferIPC(): void {
  handle('pixelsReserve', reservePixels);
  listen('pixelsDiscard', (sender, { token }) => {
    if (ownerOf(token) === sender) closeTransfer(token);
  });
}

/** Lets a window fetch the bytes, once. They are not copied, so they must not change meanwhile. */
export function offerPixels(page: Page, bytes: Uint8Array): PixelTicket {
  return openTransfer(page, bytes, 'to-window');
}

/** A picture as the answer to a window's request. */
export function ticketed<Picture extends { pixelData: Uint8Array }>(
  page: Page,
  { pixelData, ...description }: Picture,
): Ticketed<Picture> {
  return { ...description, pixels: offerPixels(page, pixelData) };
}

export function reservePixels(page: Page, byteLength: number): PixelTicket {
  if (!Number.isInteger(byteLength) || byteLength < 0 || byteLength > MAX_BYTES)
    throw new Error(`${byteLength} bytes cannot be transferred`);
  return openTransfer(page, new Uint8Array(byteLength), 'from-window');
}

/** The bytes that this window has sent, once. Throws unless all of them have arrived. */
export function takePixels(page: Page, { token }: PixelTicket): Uint8Array {
  const transfer = findTransfer(token, 'from-window');
  if (transfer?.page !== page) throw new Error('This window has sent no pixels under that ticket');
  closeTransfer(token);
  if (transfer.received < transfer.bytes.length) throw new Error('Only a part of the pixels has arrived');
  return transfer.bytes;
}

export function findTransfer(token: string, direction: Transfer['direction']): Transfer | undefined {
  const transfer = transfers.get(token);
  return transfer?.direction === direction && !transfer.page.isDestroyed() ? transfer : undefined;
}

export const ownerOf = (token: string): Page | undefined => transfers.get(token)?.page;

export function closeTransfer(token: string): void {
  clearTimeout(transfers.get(token)?.expiry);
  transfers.delete(token);
}

function openTransfer(page: Page, bytes: Uint8Array, direction: Transfer['direction']): PixelTicket {
  const token = randomUUID();
  const expiry = setTimeout(closeTransfer, IDLE_MS, token).unref();
  transfers.set(token, { page, bytes, direction, received: 0, expiry });
  return { token, byteLength: bytes.length };
}
