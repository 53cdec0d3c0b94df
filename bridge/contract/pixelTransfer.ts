import type { PixelTicket } from '../../common/decoding/pixelTicket.ts';
import { notice, request } from './kinds.ts';

/** For `sendPixels` and `receivePixels` of the windows; nothing else calls these. */
export const pixelTransfer = {
  pixelsReserve: request<[byteLength: number], PixelTicket>('pixels:reserve'),
  /** Frees the buffer of a ticket that will not be used. */
  pixelsDiscard: notice<[ticket: PixelTicket]>('pixels:discard'),
};
