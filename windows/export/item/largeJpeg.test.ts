/*
 * Checks where the encoder writes strips, with a transport that passes the bytes through
 * unchanged.
 */
import { expect, it, vi } from 'vitest';
import { createLargeJpegEncoder } from './largeJpeg.ts';

vi.mock('../../platform/index.ts', () => ({
  sendPixels: async (bytes: Uint8Array) => bytes,
  withPixels: (answer: unknown) => answer,
}));

it('puts strips into their places, and black where the picture covers nothing', async () => {
  const encode = vi.fn(async () => ({ ok: true, pixelData: new Uint8Array(1) }));
  vi.stubGlobal('window', { vexaAPI: { exportEncodeJpeg: encode } });
  const encoder = createLargeJpegEncoder();
  encoder.begin({ width: 3, height: 2 });
  encoder.put({ x: 0, y: 0, w: 1, h: 2 }, new Uint8ClampedArray([1, 2, 3, 255, 4, 5, 6, 255]));
  encoder.put({ x: 1, y: 1, w: 2, h: 1 }, new Uint8ClampedArray([7, 8, 9, 255, 90, 90, 90, 0]));
  await encoder.encode(0.9);
  // The second strip starts at byte (1 * 3 + 1) * 3 = 12. Its last pixel has no cover, so 90 * 0 +
  // 0.5 is stored as 0.
  const pixels = Uint8Array.of(1, 2, 3, 0, 0, 0, 0, 0, 0, 4, 5, 6, 7, 8, 9, 0, 0, 0);
  expect(encode).toHaveBeenCalledWith({ width: 3, height: 2, quality: 0.9, pixels });
});
