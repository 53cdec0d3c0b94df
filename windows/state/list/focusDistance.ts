import type { ListedMetadata } from '../../../common/library/fileIndex.ts';

/** Cameras record what they can't measure as infinity or as a very large distance. */
const MAX_DISPLAY_DISTANCE_M = 10_000;

/** How far away a Nikon focused. Null when it doesn't say so reliably, and for other makes. */
export function formatFocusDistanceLabel(
  metadata: Partial<ListedMetadata> | null | undefined,
  { compact = false } = {},
): string | null {
  if (!isNikonCameraMake(metadata?.cameraMake)) return null;
  const text = metadata?.focusDistance?.trim();
  if (!text || (parseDistanceMeters(text) ?? 0) >= MAX_DISPLAY_DISTANCE_M) return null;
  return compact ? text.replace(/(\d)\.0(?=\s*m\b)/i, '$1').replace(/\s/g, '') : text;
}

export function isNikonCameraMake(make: string | null | undefined): boolean {
  return /nikon/i.test(make ?? '');
}

function parseDistanceMeters(text: string): number | null {
  if (/inf/i.test(text)) return Number.POSITIVE_INFINITY;
  const [number] = /-?\d+(\.\d+)?/.exec(text) ?? [];
  if (number === undefined) return null;
  if (/\bmm\b/i.test(text)) return Number(number) / 1000;
  if (/\bcm\b/i.test(text)) return Number(number) / 100;
  return Number(number);
}
