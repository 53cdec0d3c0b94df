import { range } from 'es-toolkit';
import { APP0, APP1, APP2, insertSegments, isValidJpeg, segmentOf, stripSegments } from './jpegSegments.ts';

const ICC_PROFILE_IDENTIFIER = Buffer.from('ICC_PROFILE\0', 'latin1');
/** What a segment holds beside the identifier, its own number and the count. */
const MAX_ICC_CHUNK_BYTES = 65_519;
const MAX_CHUNKS = 255;

/** The JPEG with this colour profile in place of any that it had, behind its Exif data. */
export function injectIccProfileIntoJpeg(jpeg: Buffer, profile: Uint8Array): Buffer {
  if (!isValidJpeg(jpeg) || profile.length === 0) return jpeg;
  const stripped = stripSegments(jpeg, APP2, ICC_PROFILE_IDENTIFIER);
  return insertSegments(stripped, [APP0, APP1], buildIccSegments(profile));
}

function buildIccSegments(profile: Uint8Array): Buffer[] {
  const starts = range(0, profile.length, MAX_ICC_CHUNK_BYTES);
  if (starts.length > MAX_CHUNKS) throw new Error('The colour profile is too large for a JPEG');
  return starts.map((start, index) =>
    segmentOf(
      APP2,
      ICC_PROFILE_IDENTIFIER,
      Uint8Array.of(index + 1, starts.length),
      profile.subarray(start, start + MAX_ICC_CHUNK_BYTES),
    ),
  );
}
