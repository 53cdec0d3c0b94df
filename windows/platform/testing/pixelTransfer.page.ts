import { PIXEL_ADDRESS_PREFIX, type PixelTicket } from '../../../common/decoding/pixelTicket.ts';
import { mediaUrl } from '../mediaUrl.ts';

export { withPixels } from '../pixelTransfer.ts';

/** Reads a large buffer and drops it, to measure what the browser alone needs. */
export async function readUnused({ token }: PixelTicket): Promise<void> {
  const { body } = await fetch(mediaUrl(PIXEL_ADDRESS_PREFIX + token));
  for await (const _ of body ?? []);
}
