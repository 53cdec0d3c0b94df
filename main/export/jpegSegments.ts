// Takes segments out of the head of a JPEG and puts new ones in. The picture data is never looked at.

export const APP0 = 0xe0;
export const APP1 = 0xe1;
export const APP2 = 0xe2;
const SOS = 0xda;
const SOI_BYTES = 2;
/** The marker and the length. */
const HEADER_BYTES = 4;

interface Segment {
  marker: number;
  /** With marker and length. */
  bytes: Buffer;
}

export const isValidJpeg = (jpeg: Buffer) => jpeg.length >= 4 && jpeg[0] === 0xff && jpeg[1] === 0xd8;

export function segmentOf(marker: number, ...content: Uint8Array[]): Buffer {
  const segment = Buffer.concat([Buffer.from([0xff, marker, 0, 0]), ...content]);
  // The length counts itself, but not the marker.
  segment.writeUInt16BE(segment.length - 2, 2);
  return segment;
}

/** The JPEG without the segments whose content begins with the identifier. A damaged JPEG comes back whole. */
export function stripSegments(jpeg: Buffer, marker: number, identifier: Buffer): Buffer {
  const { segments, rest, isDamaged } = split(jpeg);
  const isUnwanted = (segment: Segment) =>
    segment.marker === marker &&
    segment.bytes.subarray(HEADER_BYTES, HEADER_BYTES + identifier.length).equals(identifier);
  if (isDamaged || !segments.some(isUnwanted)) return jpeg;
  const kept = segments.filter((segment) => !isUnwanted(segment)).map(({ bytes }) => bytes);
  return Buffer.concat([jpeg.subarray(0, SOI_BYTES), ...kept, rest]);
}

/** Puts segments behind the leading run of those with the given markers, or first when that run is damaged. */
export function insertSegments(jpeg: Buffer, behind: readonly number[], added: readonly Buffer[]): Buffer {
  let at = SOI_BYTES;
  while (jpeg[at] === 0xff && behind.includes(jpeg[at + 1] ?? 0)) {
    const end = endOfSegment(jpeg, at);
    at = end ?? SOI_BYTES;
    if (end === null) break;
  }
  return Buffer.concat([jpeg.subarray(0, at), ...added, jpeg.subarray(at)]);
}

function split(jpeg: Buffer): { segments: Segment[]; rest: Buffer; isDamaged: boolean } {
  const segments: Segment[] = [];
  let at = SOI_BYTES;
  while (jpeg[at] === 0xff && jpeg[at + 1] !== SOS) {
    const marker = jpeg[at + 1] ?? 0;
    const end = isStandaloneMarker(marker) ? at + 2 : endOfSegment(jpeg, at);
    if (end === null) return { segments, rest: jpeg.subarray(at), isDamaged: true };
    segments.push({ marker, bytes: jpeg.subarray(at, end) });
    at = end;
  }
  return { segments, rest: jpeg.subarray(at), isDamaged: false };
}

/** Null when its length can't be right. */
function endOfSegment(jpeg: Buffer, start: number): number | null {
  if (start + HEADER_BYTES > jpeg.length) return null;
  const end = start + 2 + jpeg.readUInt16BE(start + 2);
  return end >= start + HEADER_BYTES && end <= jpeg.length ? end : null;
}

/** TEM, the restart markers and the end of the picture have no length. */
const isStandaloneMarker = (marker: number) =>
  marker === 0x01 || (marker >= 0xd0 && marker <= 0xd7) || marker === 0xd9;
