/*
 * Checks that a picture survives writing and reading, and that a copy spoiled in one place is
 * refused.
 */
import { expect, it, vi } from 'vitest';
import { buildKvr16Buffer, parseNikonSDKRaw16 } from './kvr16.ts';

const pixels = Buffer.from(Array.from({ length: 2 * 3 * 6 }, (_, index) => index));
const good = buildKvr16Buffer(2, 3, pixels);
const changed = (at: number, byte: number) => {
  const bytes = Buffer.from(good);
  bytes[at] = byte;
  return bytes;
};

it('reads back what it wrote, wherever it lies', () => {
  // The offset of 5 shows whether the header is read relative to the view, not to its underlying
  // memory.
  const inside = Buffer.concat([Buffer.alloc(5), good]).subarray(5);
  expect(parseNikonSDKRaw16(inside)).toEqual({ width: 2, height: 3, pixelData: pixels });
});

// Byte 8 is the low byte of the width, so clearing it makes 2 into 0.
it.each([
  ['a byte too few', good.subarray(0, -1)],
  ['a byte too many', Buffer.concat([good, Buffer.alloc(1)])],
  ['another name', changed(7, 0x62)],
  ['no width', changed(8, 0)],
  ['half a header', good.subarray(0, 12)],
])('refuses %s', (_what, bytes) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(parseNikonSDKRaw16(bytes)).toBeNull();
});
