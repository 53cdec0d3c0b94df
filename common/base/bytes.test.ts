/*
 * Checks sample views at even and odd offsets, and long Base64 texts.
 */
import { expect, it } from 'vitest';
import { asUint16View, uint8ToBase64 } from './bytes.ts';

it('views bytes as samples, through a copy when they begin at an odd place', () => {
  const bytes = Uint8Array.of(9, 1, 0, 2, 1, 3, 0, 9);
  // Low byte first, 2 and 1 make 2 + 256 = 258; the unpaired last 9 is dropped.
  expect([...asUint16View(bytes.subarray(1))]).toEqual([1, 258, 3]);
  expect(asUint16View(bytes.subarray(2)).buffer).toBe(bytes.buffer);
});

it('writes more bytes as Base64 than one call can take', () => {
  const bytes = Uint8Array.from({ length: 300_001 }, (_, index) => index);
  expect(uint8ToBase64(bytes)).toBe(Buffer.from(bytes).toString('base64'));
});
