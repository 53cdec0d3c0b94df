import { expect, it } from 'vitest';
import { srgbToLinear } from '../color/transferFunctions.ts';
import { rawCameraMatchIsIdentity, rawCameraMatchSignature, scaleRawCameraMatch } from './cameraMatch.ts';
import { CAMERA_MATCH_GRID as GRID, measureCameraMatch } from './measureCameraMatch.ts';

/** A warm ramp between two greys as the camera's picture, and a linear decode of it with a gain on each channel. */
function measure(gains: number[], [from, to] = [80, 160]) {
  const byteAt = (cell: number, channel: number) =>
    Math.round(from + ((to - from) * cell) / GRID ** 2) - 6 * channel;
  const jpeg = Uint8ClampedArray.from({ length: GRID ** 2 * 4 }, (_, index) => byteAt(index >> 2, index % 4));
  const samples = Uint16Array.from({ length: GRID ** 2 * 3 }, (_, index) => {
    const light = srgbToLinear((jpeg[Math.floor(index / 3) * 4 + (index % 3)] ?? 0) / 255);
    return Math.round(65535 * light * (gains[index % 3] ?? 1));
  });
  return measureCameraMatch(jpeg, { samples, width: GRID, height: GRID, isLinear: true });
}

it('finds no change between equal pictures, and nothing in black or cut-off ones', () => {
  const match = measure([1, 1, 1]);
  expect(match).not.toBeNull();
  expect(rawCameraMatchIsIdentity(match)).toBe(true);
  expect(measure([1, 1, 1], [0, 2])).toBeNull();
  expect(measureCameraMatch([], { samples: new Uint16Array(5), width: 2, height: 1 })).toBeNull();
});

it.each([
  [2, { ev: -0.42, shadowEv: -0.1276, highlightEv: -0.1276, contrast: 0 }],
  [0.5, { ev: 0.26, shadowEv: 0.1628, highlightEv: 0.15, contrast: 0 }],
])('brings a decode that is %d times as bright part of the way', (gain, terms) => {
  const near = Object.entries({ ...terms, red: 1, blue: 1, saturation: 1 }).map(([key, value]) => [
    key,
    expect.closeTo(value, 2),
  ]);
  expect(measure([gain, gain, gain])).toMatchObject(Object.fromEntries(near));
});

it('takes a colour cast out', () => {
  const { red = 0, green = 0, blue = 0 } = measure([1, 1, 1.2]) ?? {};
  expect([red / green, blue / green]).toEqual([expect.closeTo(1, 2), expect.closeTo(1 / 1.2, 2)]);
});

it('scales a match by an amount', () => {
  const match = { ev: 0.5, red: 1.21, green: 1, blue: 1, shadowEv: 0, highlightEv: 0, saturation: 1.1 };
  expect(rawCameraMatchSignature(scaleRawCameraMatch(match, 50))).toBe(
    '0.250000|1.100000|1.000000|1.000000|0.000000|0.000000|0.000000|1.050000',
  );
  expect(scaleRawCameraMatch(match, 'all')).toMatchObject(match);
  expect(rawCameraMatchIsIdentity(scaleRawCameraMatch(match, -5))).toBe(true);
});
