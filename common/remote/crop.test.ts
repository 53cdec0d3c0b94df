/*
 * Checks that a tiny crop grows around its centre: about 0.5 less half of the smallest side,
 * 0.005, gives 0.495.
 */
import { expect, it } from 'vitest';
import { parseRemoteCrop } from './crop.ts';

it.each(['cropRect', 'sourceCropRect'])(
  'lets a phone make no %s that leaves nothing of the picture',
  (name) => {
    const [side, corner] = [expect.closeTo(0.01), expect.closeTo(0.495)];
    const given = { [name]: { x: 0.5, y: 0.5, w: 1e-6, h: 1e-6 } };
    expect(parseRemoteCrop(given)).toEqual({ [name]: { x: corner, y: corner, w: side, h: side } });
  },
);
