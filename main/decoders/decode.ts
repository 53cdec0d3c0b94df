import type { Outcome } from '../../common/base/outcome.ts';
import { KVR16_HEADER_BYTES } from '../../common/decoding/kvr16.ts';
import type { Raw16Decode } from '../../common/decoding/rawDecoding.ts';
import type { Raw16SessionImage } from '../store/index.ts';
import { type Decoded, type DecodeJob, type DecodePriority, queueDecode } from './decodeQueue.ts';
import { parseNikonSDKRaw16 } from './kvr16.ts';

/** How an engine decodes one file, and what it tells its caller besides the pixels. */
interface DecodePlan<Details> extends DecodeJob {
  ok: true;
  detailsOf(image: Raw16SessionImage): Details;
}

export type PlannedDecode<Details> = Promise<Outcome<DecodePlan<Details>>>;

/** Joins the queue at once. The answer's pixels are a view of the cache's buffer: never change them. */
export async function decode<Details>(
  plan: Outcome<DecodePlan<Details>>,
  priority: DecodePriority,
  signal?: AbortSignal,
): Promise<Outcome<Raw16Decode & Details>> {
  if (!plan.ok) return plan;
  const start = performance.now();
  const decoded = await queueDecode(plan, priority, signal);
  if (!decoded.ok) return decoded;
  const { base, width, height, isHLG } = decoded.image;
  const pixelData = base.subarray(KVR16_HEADER_BYTES);
  const decodeMs = Math.round(performance.now() - start);
  return { ...plan.detailsOf(decoded.image), ok: true, width, height, pixelData, isHLG, decodeMs };
}

/** A helper's KVR16 output as the cache keeps it. */
export function decodedFrom(
  base: Uint8Array | null,
  notes: Pick<Raw16SessionImage, 'isHLG' | 'extras'>,
  errorWhenInvalid: string,
): Decoded {
  const image = base && parseNikonSDKRaw16(base);
  if (!image) return { ok: false, error: errorWhenInvalid };
  return { ok: true, image: { base, width: image.width, height: image.height, ...notes } };
}
