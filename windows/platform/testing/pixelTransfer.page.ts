import { PIXEL_ADDRESS_PREFIX, type PixelTicket } from '../../../common/decoding/pixelTicket.ts';
import { mediaUrl } from '../mediaUrl.ts';

export { withPixels } from '../pixelTransfer.ts';

/** What the browser alone takes for a large buffer. */
export async function readUnused({ token }: PixelTicket): Promise<void> {
  const { body } = await fetch(mediaUrl(PIXEL_ADDRESS_PREFIX + token));
  for await (const _ of body ?? []);
}
