/** The bytes as 16-bit samples. They share their memory, unless they begin at an odd place and have to be copied. */
export function asUint16View(bytes: Uint8Array): Uint16Array {
  const aligned = bytes.byteOffset % 2 === 0 ? bytes : new Uint8Array(bytes);
  return new Uint16Array(aligned.buffer, aligned.byteOffset, Math.floor(aligned.byteLength / 2));
}

/** One call of `fromCharCode` takes only so many arguments. */
const CHUNK_BYTES = 32_768;

export function uint8ToBase64(bytes: Uint8Array): string {
  let text = '';
  for (let start = 0; start < bytes.length; start += CHUNK_BYTES)
    text += String.fromCharCode(...bytes.subarray(start, start + CHUNK_BYTES));
  return btoa(text);
}

/** `isEqual` takes too long for a megabyte. */
export function areSameBytes(some: Uint8Array | undefined, other: Uint8Array | undefined): boolean {
  if (!some || !other || some.length !== other.length) return some === other;
  for (let at = 0; at < some.length; at++) if (some[at] !== other[at]) return false;
  return true;
}
