import { describe, expect, it } from 'vitest';
import { applyLensfunAutoTrimToCropRect, computeLensfunAutoTrimRect } from './autoTrim.ts';
import {
  getGeometryOnlyLensCorrectionProfile,
  getVignetteOnlyLensCorrectionProfile,
  mergeLensCorrectionProfiles,
} from './combine.ts';
import {
  buildLensMaps,
  createIdentityLensCorrectionSample,
  type LensCorrectionProfile,
  lensCorrectionProfileMatchesSourceSize,
  sampleBrushLensfunGreenUv,
  sampleLensCorrectionProfile,
} from './profile.ts';

/** Reads the source `scale` times as far from the centre, and brightens towards the right. */
function zooming(scale: number, given: Partial<LensCorrectionProfile> = {}): LensCorrectionProfile {
  const from = (position: number) => 0.5 + (position - 0.5) * scale;
  return {
    candidateKey: 'K',
    candidateLabel: 'Lens',
    availableCorrections: { distortion: true, tca: false, vignetting: true },
    ...buildLensMaps(given.gridSize ?? 5, (u, v) =>
      createIdentityLensCorrectionSample(from(u), from(v), 1 + u),
    ),
    ...given,
  };
}

const near = (...numbers: number[]) => numbers.map((number) => expect.closeTo(number, 5));

describe('reading a map', () => {
  it.each([
    ['between nodes', 0.3, 0.6, [0.4, 0.55], 1.3],
    ['at the last node', 1, 1, [0.75, 0.75], 2],
    ['outside', 7, -1, [0.75, 0.25], 2],
    ['at no number', Number.NaN, 0.5, [0.25, 0.5], 1],
  ])('%s', (_where, u, v, position, gain) => {
    expect(sampleLensCorrectionProfile(zooming(0.5), u, v)).toEqual({
      mapA: near(...position, ...position),
      mapB: near(...position, gain, 7),
    });
  });

  it('follows green, except where the flag says that nothing is corrected', () => {
    const flagged = (flag: number) =>
      zooming(
        1,
        buildLensMaps(2, () => ({ mapA: [0, 0, 0.25, 0.5], mapB: [1, 1, 1, flag] })),
      );
    expect(sampleBrushLensfunGreenUv(flagged(2), 0.5, 0)).toEqual({ u: 0.25, v: 0.5 });
    expect(sampleBrushLensfunGreenUv(flagged(1), 0.5, 0)).toEqual({ u: 0.5, v: 0 });
    expect(sampleBrushLensfunGreenUv(null, 0.3, 0.7)).toEqual({ u: 0.3, v: 0.7 });
  });
});

describe('combining', () => {
  const profile = zooming(0.5, { width: 6000, height: 4000 });
  const geometry = getGeometryOnlyLensCorrectionProfile(profile);
  const vignette = getVignetteOnlyLensCorrectionProfile(profile);

  it('takes a profile apart, and its halves give it back', () => {
    expect(sampleLensCorrectionProfile(geometry, 0.3, 0.6).mapB).toEqual(near(0.4, 0.55, 1, 7));
    expect(sampleLensCorrectionProfile(vignette, 0.3, 0.6).mapB).toEqual(near(0.3, 0.6, 1.3, 7));
    expect(getGeometryOnlyLensCorrectionProfile(vignette)).toBeNull();

    const merged = mergeLensCorrectionProfiles(geometry, vignette);
    expect(sampleLensCorrectionProfile(merged, 0.3, 0.6).mapB).toEqual(near(0.4, 0.55, 1.3, 7));
    expect(merged).toMatchObject({
      candidateKey: 'K|geometry|K|vignette',
      candidateLabel: 'Lens + Embedded Vignette',
      gridSize: 65,
      width: 6000,
      availableCorrections: profile.availableCorrections,
    });
  });

  it('minds the size that a profile was made for', () => {
    expect(mergeLensCorrectionProfiles(profile, zooming(1, { width: 6048, height: 4024 }))).toBeNull();
    expect(mergeLensCorrectionProfiles(null, profile)).toBe(profile);
    expect(lensCorrectionProfileMatchesSourceSize(profile, 4000, 6000)).toBe(false);
    expect(lensCorrectionProfileMatchesSourceSize(zooming(1), 4000, 6000)).toBe(true);
  });
});

describe('the trim', () => {
  it.each([
    ['a map that stays inside', zooming(0.9), 0],
    ['a negligible border', zooming(1.001), 0],
    ['a border of a tenth', zooming(1.25), 0.105],
    ['a map that leaves almost nothing', zooming(100), 0.49],
    ['a map of vignetting alone', getVignetteOnlyLensCorrectionProfile(zooming(2)), 0],
    [
      'a map whose centre lies outside',
      zooming(
        1,
        buildLensMaps(2, () => createIdentityLensCorrectionSample(2, 2)),
      ),
      0,
    ],
  ])('of %s', (_what, profile, margin) => {
    const { x, y, w, h } = computeLensfunAutoTrimRect(profile);
    expect([x, y, w, h]).toEqual(near(margin, margin, 1 - 2 * margin, 1 - 2 * margin));
  });

  it('holds the crop', () => {
    const crop = applyLensfunAutoTrimToCropRect(
      { x: 0.1, y: 0.2, w: 0.5, h: 0.5 },
      { x: 0.05, y: 0.05, w: 0.9, h: 0.9 },
    );
    expect(Object.values(crop)).toEqual(near(0.14, 0.23, 0.45, 0.45));
  });
});
