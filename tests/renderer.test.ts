/*
 * Draws small synthetic pictures with the renderer inside a launched application and compares the
 * pixels with independent references: formulas run in the test, sharp's resampler, the brush
 * geometry and colours worked out by hand. A test builds a source with picture and a render with
 * edit, sends both through inPage and reads the result with colorAt or largestDifference. Samples
 * travel in 16 bits, while tolerances are given in levels from 0 to 255. The tests share the one
 * application that beforeAll starts, and a Handicap makes its GPU appear weaker or fail.
 */
import { clamp, mapValues, mean, range, sumBy } from 'es-toolkit';
import sharp from 'sharp';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { linearToSrgb, srgbToLinear } from '../common/color/transferFunctions.ts';
import { brushSourceUvToDisplayUv } from '../common/edit/brushGeometry.ts';
import type { RawCameraMatch } from '../common/edit/cameraMatch.ts';
import { editToDraw } from '../common/edit/edit.ts';
import { type EditParams, SLIDER_DEF_MAP, SLIDER_GROUPS } from '../common/edit/editParams.ts';
import { applyLensfunAutoTrimToCropRect, computeLensfunAutoTrimRect } from '../common/edit/lens/autoTrim.ts';
import { buildLensMaps, type LensCorrectionProfile } from '../common/edit/lens/profile.ts';
import type {
  Handicap,
  TestPicture,
  TestRender,
  TestSource,
} from '../windows/edit/testing/rendererScript.ts';
import { editedLight, hlgToLight, lightToHlg, mapRgb, type Rgb, toSrgb } from './support/editFormulas.ts';
import { type Launched, launchApplication } from './support/launchApplication.ts';
import { loadRendererScript, type RendererInPage } from './support/rendererPage.ts';

let launched: Launched;
let inPage: RendererInPage;

beforeAll(async () => {
  // Without a GPU, Mesa would take far longer to optimise each shader than to draw these small pictures with it.
  launched = await launchApplication({ env: { GALLIVM_PERF: 'nopt' } });
  await launched.page.waitForLoadState();
  inPage = await loadRendererScript(launched.page);
});
// If the launch has failed there is nothing to quit.
afterAll(() => launched?.quit());

/**
 * Both parts go in as JSON text, and whatever is left out of them counts as neutral.
 */
const edit = (params: Partial<EditParams> = {}, cropState = {}): TestRender => ({
  paramsJson: JSON.stringify(params),
  cropJson: JSON.stringify(cropState),
});

/**
 * Goes along each row before the next, the order in which picture stores its samples and colorAt
 * looks them up.
 */
const placesIn = (width: number, height: number) =>
  range(height).flatMap((y) => range(width).map((x) => [x, y] as const));

/** Colours are levels from 0 to 255 here, which need not be whole. */
function picture(width: number, height: number, colorAt: (x: number, y: number) => Rgb): TestPicture {
  const levels = placesIn(width, height).flatMap(([x, y]) => colorAt(x, y));
  // The factor 257 takes 255 exactly to 65535, so 100 becomes 25700 and a fraction such as 4.03
  // becomes 1036. Clamping comes first, because a Uint16Array would wrap a value beyond its range.
  return { width, height, rgb: Uint16Array.from(levels, (level) => Math.round(clamp(level, 0, 255) * 257)) };
}

function colorAt({ width, height, rgb }: TestPicture, x: number, y: number): Rgb {
  // A place outside is moved to the nearest pixel of the rim, so that the formulas can ask for the
  // neighbours of a pixel at the edge.
  const start = 3 * (clamp(y, 0, height - 1) * width + clamp(x, 0, width - 1));
  return mapRgb([0, 0, 0], (_, channel) => (rgb[start + channel] ?? Number.NaN) / 257);
}

/** In levels. */
function largestDifference(a: TestPicture, b: TestPicture): number {
  // Pictures of different widths would be compared at shifted places, so the sizes have to agree
  // first.
  expect([a.width, a.height]).toEqual([b.width, b.height]);
  return (
    a.rgb.reduce((largest, sample, index) => Math.max(largest, Math.abs(sample - (b.rgb[index] ?? 0))), 0) /
    257
  );
}

async function renderOne(source: TestSource, render: TestRender, handicap?: Handicap): Promise<TestPicture> {
  const [result] = await inPage('render', source, [render], handicap);
  return result ?? expect.unreachable();
}

// biome-ignore format: a chart
const PATCHES: Rgb[] = [
  [0, 0, 0], [12, 12, 12], [40, 40, 40], [64, 64, 64], [128, 128, 128], [192, 192, 192], [240, 240, 240], [255, 255, 255],
  [200, 100, 50], [222, 180, 150], [90, 120, 70], [100, 130, 190], [250, 10, 20], [30, 20, 160], [150, 140, 130], [250, 245, 200],
];
/**
 * Two rows of eight patches, each 8 by 8 pixels. The pixel at (10, 9), for instance, has the index
 * 1 * 8 + 1 = 9 and so the colour [222, 180, 150].
 */
const chart = picture(64, 16, (x, y) => PATCHES[Math.floor(y / 8) * 8 + Math.floor(x / 8)] ?? [0, 0, 0]);

const MATCH: RawCameraMatch = {
  version: 3,
  ...{
    ev: 0.4,
    red: 1.1,
    green: 1,
    blue: 0.9,
    shadowEv: 0.3,
    highlightEv: -0.4,
    contrast: 0.2,
    saturation: 1.2,
  },
};
/**
 * Curves that end well below white, where the soft clip sets in with a step that rounding could fall to either side of.
 */
const CURVES = {
  toneCurveEnabled: true,
  toneCurveChannels: {
    master: [-2, 0, 10, 100, 80, 255, 250],
    red: [-2, 0, 0, 128, 150, 255, 230],
    green: [-2, 0, 0, 255, 235],
    blue: [-2, 0, 30, 255, 225],
  },
};

describe('colours', () => {
  const sliders = SLIDER_GROUPS.flatMap(({ keys }) => keys.map((key) => SLIDER_DEF_MAP[key]));
  // A positive share goes towards the maximum and a negative one towards the minimum. For a slider
  // from -100 to 100 the shares 0.15 and -0.15 give 15 and -15, and one that starts at 0 stays
  // there for the negative share.
  const everySliderAt = (share: number) =>
    Object.fromEntries(sliders.map(({ key, min, max }) => [key, Math.abs(share) * (share > 0 ? max : min)]));
  // Each end of a slider is a render of its own, so a failure names the slider that caused it.
  const bothEnds = sliders.flatMap(({ key, min, max }) => [edit({ [key]: min }), edit({ [key]: max })]);
  const allTogether = [0.15, -0.15].map((share) => edit(everySliderAt(share), CURVES));

  // Works out in the test what the renderer has to draw: each pixel is decoded to light, put
  // through editedLight and encoded again.
  function byFormulas(source: TestSource, render: TestRender): TestPicture {
    const { params, toneCurveEnabled, toneCurveChannels } = editToDraw(render);
    const isHlg = source.encoding === 'hlg16';
    const staysHlg = isHlg && render.output === 'kvr16-hlg';
    // HLG that is shown as sRGB has its highlights compressed so that they never reach 1: light of
    // 0.25 becomes 1 - 1/2 = 0.5, and light of 1 becomes 1 - 1/5 = 0.8. If the output stays HLG,
    // the light is left as it is.
    const fromHlg = (code: number) => (staysHlg ? hlgToLight(code) : 1 - 1 / (4 * hlgToLight(code) + 1));
    // Number passes a linear level on unchanged.
    const toLight = isHlg ? fromHlg : source.encoding === 'linear16' ? Number : srgbToLinear;
    return picture(source.width, source.height, (x, y) => {
      // The match is left out for 8 bits and HLG, and the curves for HLG, whatever the render asks
      // for. The radius is measured from the centre of the pixel and reaches 1 in the corners of
      // the picture, as the root of 2 times hypot(0.5, 0.5) is 1.
      const light = editedLight({
        params,
        cameraMatch: source.encoding === 'srgb8' || isHlg ? undefined : source.cameraMatch,
        curves: toneCurveEnabled && !isHlg ? toneCurveChannels : undefined,
        lightAt: (right, down) =>
          mapRgb(colorAt(source, x + right, y + down), (level) => toLight(level / 255)),
        radius: Math.SQRT2 * Math.hypot((x + 0.5) / source.width - 0.5, (y + 0.5) / source.height - 0.5),
      });
      return mapRgb(staysHlg ? mapRgb(light, lightToHlg) : toSrgb(light), (code) => code * 255);
    });
  }

  // Gives back the renders that miss the tolerance, with their edits, so that a failed comparison
  // with an empty list prints them. The negated condition also keeps a difference of NaN, which a
  // plain "greater than" would let through.
  async function differencesAbove(
    levels: number,
    source: TestSource,
    renders: TestRender[],
    handicap?: Handicap,
  ) {
    const results = await inPage('render', source, renders, handicap);
    return renders
      .map((render, index) => ({
        edit: render.paramsJson,
        difference: largestDifference(results[index] ?? chart, byFormulas(source, render)),
      }))
      .filter(({ difference }) => !(difference <= levels));
  }

  test.each(['srgb8', 'srgb16'] as const)(
    'both ends of every slider follow the formulas from %s',
    async (encoding) => {
      expect(await differencesAbove(0.6, { ...chart, encoding }, bothEnds)).toEqual([]);
    },
  );

  // The last figure is the tolerance in levels. Dither and rounding to 8 bits take 1.5, and a JPEG some more.
  test.each<[string, TestSource['encoding'], TestRender['output'], Handicap, number]>([
    ['8 bits, which take no match', 'srgb8', 'kvr16', {}, 0.6],
    ['linear 16 bits, which never become HLG', 'linear16', 'kvr16-hlg', {}, 0.6],
    ['HLG as sRGB, which takes neither match nor curves', 'hlg16', 'kvr16', {}, 0.6],
    ['HLG as HLG', 'hlg16', 'kvr16-hlg', {}, 0.6],
    ['16 bits on the live surface', 'srgb16', 'live', {}, 2],
    ['8 bits in GLSL ES 1.00, as JPEG', 'srgb8', 'jpeg', { hasNoWebGL2: true }, 6],
  ])(
    'sliders, curves and camera match act in their order on %s',
    async (_, encoding, output, handicap, levels) => {
      const renders = allTogether.map((each) => ({ ...each, output }));
      expect(
        await differencesAbove(levels, { ...chart, encoding, cameraMatch: MATCH }, renders, handicap),
      ).toEqual([]);
    },
  );

  test('known colours come out as they were worked out by hand', async () => {
    // Each case has a patch of the chart and its colour after the edit. Exposure 1 on patch 4, for
    // example, doubles the light of level 128 from 0.216 to 0.432, which is level 176.
    const cases: [Partial<EditParams>, patch: number, Rgb][] = [
      [{ exposure: 1 }, 4, [176, 176, 176]],
      [{ contrast: 100 }, 3, [29, 29, 29]],
      [{ contrast: 100 }, 5, [227, 227, 227]],
      [{ shadows: 100 }, 2, [108, 108, 108]],
      [{ saturation: -100 }, 8, [142, 124, 120]],
      [{ saturation: -100, vibrance: -100 }, 8, [128, 128, 128]],
      [{ temperature: 150 }, 4, [154, 134, 106]],
      [{ brightness: 100 }, 0, [31, 31, 31]],
    ];
    const results = await inPage(
      'render',
      { ...chart, encoding: 'srgb8' },
      cases.map(([params]) => edit(params)),
    );
    // Reads the top left pixel of a patch. As there are eight patches to a row and each is 8
    // pixels high, patch & 8 is directly the y of its row: patch 5 is at (40, 0) and patch 8 at
    // (0, 8).
    const found = cases.map(([, patch], index) =>
      colorAt(results[index] ?? chart, (patch % 8) * 8, patch & 8),
    );
    expect(found.map((color) => color.map(Math.round))).toEqual(cases.map(([, , color]) => color));
  });

  test('detail sliders leave a flat area alone, also at its rim, with a camera match and through a lens', async () => {
    const source: TestSource = {
      ...picture(16, 16, () => [120, 110, 100]),
      encoding: 'srgb16',
      cameraMatch: MATCH,
    };
    const sliders = ['sharpness', 'texture', 'clarity', 'luminanceNR', 'colorNR'].map((key) =>
      edit({ [key]: 100 }),
    );
    const throughLens = sliders.map((each) => ({ ...each, lensfunProfile: lensOf(0.2) }));
    // The first result has the camera match but no detail slider and no lens, and the others are
    // measured against it. Any neighbour taken from beyond the rim as black would show up as a
    // difference.
    const [plain = chart, ...results] = await inPage('render', source, [edit(), ...sliders, ...throughLens]);
    for (const result of results) expect(largestDifference(result, plain)).toBeLessThan(0.05);
  });

  test('a picture drawn smaller on the live surface is averaged', async () => {
    // One column in three is bright, which makes a mean of 80 in sRGB code; in linear light it
    // would be about 147. A pixel of the small picture covers five columns with one or two bright
    // ones, so a plain mean of those five would give 48 or 96 and fail.
    const stripes = picture(120, 120, (x) => (x % 3 === 1 ? [240, 240, 240] : [0, 0, 0]));
    const small = await renderOne(
      { ...stripes, encoding: 'srgb16' },
      { ...edit(), output: 'live', maxSize: 24 },
    );
    expect(
      largestDifference(
        small,
        picture(24, 24, () => [80, 80, 80]),
      ),
    ).toBeLessThanOrEqual(1);
  });
});

describe('a smaller picture', () => {
  /** Rings that grow finer towards the rim, where any careless reduction shows moiré. */
  const rings = picture(480, 320, (x, y) => {
    // The phase grows by 2r / 190 per pixel. In a corner, 288 pixels from the middle, that is
    // about 3 radians, so a ring is little more than two pixels wide there. The levels stay
    // between 38 and 218, so nothing is clipped.
    const level = Math.round(128 + 90 * Math.cos(((x - 240) ** 2 + (y - 160) ** 2) / 190));
    return [level, level, level];
  });

  // The levels of the rings are whole, so they pass through 8 bits without loss on the way in.
  // With the fit "fill" sharp takes both sides exactly as given.
  async function byResampler(width: number, height: number): Promise<TestPicture> {
    const raw = { width: rings.width, height: rings.height, channels: 3 } as const;
    const bytes = await sharp(
      Uint8Array.from(rings.rgb, (sample) => sample / 257),
      { raw },
    )
      .resize(width, height, { fit: 'fill' })
      .raw()
      .toBuffer();
    return { width, height, rgb: Uint16Array.from(bytes, (byte) => byte * 257) };
  }

  // Both sides shrink by the same factor of about 3.27. As it is not a whole number, the pixels of
  // the result lie differently over the source from one to the next.
  const forcedOutputSize = { width: 147, height: 98 };
  test.each<[string, TestSource['encoding'], Partial<TestRender>, Handicap, levels: number]>([
    ['an export from 16 bits', 'srgb16', { forcedOutputSize }, {}, 1],
    ['an export drawn in tiles', 'srgb8', { forcedOutputSize, output: 'jpeg' }, { maxSize: 200 }, 1],
    ['an export without WebGL 2', 'srgb8', { forcedOutputSize, output: 'jpeg' }, { hasNoWebGL2: true }, 1],
    ['a thumbnail from 16 bits', 'srgb16', { maxSize: 60 }, {}, 3],
    ['a thumbnail from 8 bits', 'srgb8', { maxSize: 60 }, {}, 3],
  ])('is as clean as a resampler makes it: %s', async (_, encoding, render, handicap, levels) => {
    // The reference takes its size from the result, since maxSize alone does not say how the
    // shorter side is rounded.
    const small = await renderOne({ ...rings, encoding }, { ...edit(), ...render }, handicap);
    const expected = await byResampler(small.width, small.height);
    const differences = [...small.rgb].map((sample, at) => Math.abs(sample - (expected.rgb[at] ?? 0)) / 257);
    // The mean is judged and not the largest difference, because two good filters may differ at
    // single pixels, whereas moiré changes whole areas.
    expect(mean(differences)).toBeLessThan(levels);
  });
});

/** Barrel distortion. Red is taken from a little to the right, and blue from a little to the left. */
function lensOf(
  strength: number,
  { fringe = 0, gainAt = (_u: number): number => 1, flag = 7 } = {},
): LensCorrectionProfile {
  // For each place in the corrected picture the maps say where to read the source. The middle
  // stays where it is. With a strength of 0.2 the scale in a corner is 1 + 0.2 * 0.5 = 1.1, so the
  // place read there lies outside the source, at -0.05.
  const maps = buildLensMaps(33, (u, v) => {
    const scale = 1 + strength * ((u - 0.5) ** 2 + (v - 0.5) ** 2);
    const [x, y] = [0.5 + (u - 0.5) * scale, 0.5 + (v - 0.5) * scale];
    // The first map holds the places for red and green, the second the place for blue, then the
    // gain and the flag.
    return { mapA: [x + fringe, y, x, y], mapB: [x - fringe, y, gainAt(u), flag] };
  });
  const availableCorrections = { distortion: strength !== 0, tca: false, vignetting: true };
  return { candidateKey: 'test', candidateLabel: 'Test', availableCorrections, ...maps };
}

describe('geometry', () => {
  const [width, height, spacing] = [360, 240, 40];
  const dots = placesIn(width / spacing, height / spacing).map(
    ([x, y]) => [(x + 0.5) * spacing, (y + 0.5) * spacing] as const,
  );
  // Each dot is a cone of light with a radius of 4 pixels. Its centre lies where four pixels meet,
  // 0.71 from the middle of each, so the brightest level is 210.
  const grid = picture(width, height, (x, y) => {
    const distance = Math.hypot(((x + 0.5) % spacing) - spacing / 2, ((y + 0.5) % spacing) - spacing / 2);
    const level = Math.round(255 * Math.max(0, 1 - distance / 4));
    return [level, level, level];
  });
  const cropRect = { x: 0.1, y: 0.25, w: 0.7, h: 0.6 };
  const everything = {
    ...edit(
      { rotation: -7, transformH: 60, transformV: -80 },
      { cropRect, baseRotationDelta90: 3, autoCropEnabled: true },
    ),
    lensfunProfile: lensOf(0.15),
  };
  // Half the side of the square in which missOf looks for a dot. It has to hold a whole dot even
  // when that is distorted, but stay below half the spacing of 20 so that no neighbour gets in.
  const REACH = 9;

  /** How far the light around a place lies from it; NaN where there is none. */
  function missOf(result: TestPicture, x: number, y: number): number {
    const around = placesIn(2 * REACH, 2 * REACH).map(([right, down]) => {
      const [column, row] = [Math.round(x) - REACH + right, Math.round(y) - REACH + down];
      return { right: column + 0.5 - x, down: row + 0.5 - y, light: colorAt(result, column, row)[1] };
    });
    // This is the centre of gravity: offsets weighted by light and divided by all the light. A dot
    // that is missing altogether gives 0 / 0.
    const moments = [sumBy(around, (p) => p.right * p.light), sumBy(around, (p) => p.down * p.light)];
    return Math.hypot(...moments) / sumBy(around, (p) => p.light);
  }

  test.each<[string, TestRender, turns: number]>([
    ['a quarter turn and a crop', edit({}, { cropRect, baseRotationDelta90: 1 }), 1],
    ['rotation', edit({ rotation: 10 }, { autoCropEnabled: true }), 0],
    ['keystone', edit({ transformH: 100, transformV: 100 }), 0],
    ['all of them and a lens', everything, 3],
  ])('every dot is where the brush and the AF frame expect it after %s', async (_, render, turns) => {
    const result = await renderOne({ ...grid, encoding: 'srgb8' }, render);
    const { params, ...stored } = editToDraw(render);
    const { lensfunProfile = null } = render;
    // The crop is trimmed for the lens before it goes into the brush geometry. The turns have to
    // agree with baseRotationDelta90 in the render, as they are passed separately.
    const options = {
      ...{ sourceW: width, sourceH: height, displayW: result.width, displayH: result.height },
      ...{ baseRotation90: turns, effectiveBaseRotation90: turns, rotationDeg: params.rotation },
      ...{
        transformH: params.transformH,
        transformV: params.transformV,
        autoCropEnabled: stored.autoCropEnabled,
      },
      cropRect: applyLensfunAutoTrimToCropRect(stored.cropRect, computeLensfunAutoTrimRect(lensfunProfile)),
      lensfunProfile,
    };
    const misses = dots.flatMap(([dotX, dotY]) => {
      // A dot without a place in the result gets -1 for both coordinates and drops out below. So
      // does a dot within REACH of the rim, where colorAt would repeat the outermost pixels and
      // pull the centre of gravity aside.
      const { u = -1, v = -1 } = brushSourceUvToDisplayUv(dotX / width, dotY / height, options) ?? {};
      const [x, y] = [u * result.width, v * result.height];
      return Math.min(x, y, result.width - x, result.height - y) > REACH ? [missOf(result, x, y)] : [];
    });
    // Without enough dots the next line would prove nothing, as the maximum of an empty list is
    // -Infinity. A single NaN, in contrast, makes the maximum NaN and fails.
    expect(misses.length).toBeGreaterThan(7);
    expect(Math.max(...misses)).toBeLessThan(0.6);
  });

  test('a quarter turn goes clockwise, and what no source covers is black rather than a repeated edge', async () => {
    const source: TestSource = {
      ...picture(32, 16, (x, y) => (x < 8 && y < 8 ? [255, 0, 0] : [255, 255, 255])),
      encoding: 'srgb16',
    };
    // The second render raises the brightness, which lifts even black in a picture. The uncovered
    // corner has to stay black all the same, apart from a few levels for JPEG.
    const renders = [
      edit({}, { baseRotationDelta90: 1 }),
      { ...edit({ rotation: 20, brightness: 50 }), output: 'jpeg' as const },
    ];
    const [turned = chart, rotated = chart] = await inPage('render', source, renders);
    // The red square starts at the top left. After a clockwise turn it is at the top right, and
    // the picture is as wide as it was high, 16 pixels.
    expect([turned.width, colorAt(turned, 15, 0), colorAt(turned, 0, 0)]).toEqual([
      16,
      [255, 0, 0],
      [255, 255, 255],
    ]);
    expect(Math.max(...colorAt(rotated, 0, 0))).toBeLessThan(4);
  });

  test('a straightened edge has no steps', async () => {
    const horizon = picture(64, 16, (_, y) => (y < 8 ? [240, 240, 240] : [0, 0, 0]));
    const result = await renderOne({ ...horizon, encoding: 'srgb16' }, edit({ rotation: 2 }));
    const steps = range(8, 56).map((x) => Math.abs(colorAt(result, x + 1, 8)[1] - colorAt(result, x, 8)[1]));
    // Turned by 2 degrees, one pixel to the right is 0.035 of a row further down in the source,
    // which changes the level by 240 * 0.035 = 8.4. Taking the nearest pixel would give a jump of
    // 240 instead.
    expect(Math.max(...steps)).toBeCloseTo(240 * Math.sin(Math.PI / 90), 0);
  });

  test('a lens moves each channel by itself and brightens in linear light, but only where it is valid', async () => {
    // The level equals the column, so a colour tells directly which column each channel was read
    // from.
    const ramp: TestSource = { ...picture(100, 4, (x) => [x, x, x]), encoding: 'srgb16' };
    const lens = { fringe: 0.1, gainAt: (u: number) => 1 + 2 * u };
    // The first lens is valid. The second has another flag and the third a size that does not fit
    // its maps, and both have to leave the picture unchanged.
    const profiles = [
      lensOf(0, lens),
      lensOf(0, { ...lens, flag: 1 }),
      { ...lensOf(0, lens), width: 99, height: 4 },
    ];
    const results = await inPage(
      'render',
      ramp,
      profiles.map((lensfunProfile) => ({ ...edit(), lensfunProfile })),
    );
    // A fringe of 0.1 is 10 of the 100 columns, so at column 50 red comes from 60 and blue from
    // 40. The centre of that pixel is at u = 0.505, which makes the gain 1 + 2 * 0.505 = 2.01.
    const brightened = [60, 50, 40].map((level) => 255 * linearToSrgb(2.01 * srgbToLinear(level / 255)));
    expect(results.map((result) => colorAt(result, 50, 2).map(Math.round))).toEqual([
      brightened.map(Math.round),
      [50, 50, 50],
      [50, 50, 50],
    ]);
  });

  test.each(['srgb8', 'srgb16'] as const)(
    '%s beyond the texture size gives the same picture in tiles',
    async (encoding) => {
      const source = {
        ...picture(width, height, (x, y) => [x * 0.7, y, 128 + 100 * Math.sin(x / 9 + y / 7)]),
        encoding,
      };
      // The patch is 240 pixels wide and a texture at most 200, so it has to be put together
      // across tiles. Its alpha is 90 as well, so it is mixed in at about a third.
      const repairs = [
        { rect: { x: 60, y: 50, w: 240, h: 150 }, rgba: new Uint8Array(240 * 150 * 4).fill(90) },
      ];
      const renders = [everything, { ...edit(), repairs }, { ...edit(), output: 'jpeg' as const }];
      const whole = await inPage('render', source, renders);
      // The limit of 200 forces tiles on a source of 360 by 240. The tolerances below are wider
      // where the geometry resamples the picture and where JPEG comes in.
      const tiled = await inPage('render', source, renders, { maxSize: 200, refusesRgb16: true });
      const [turned, straight, jpeg] = tiled.map((result, index) =>
        largestDifference(result, whole[index] ?? chart),
      );
      expect(straight).toBeLessThan(1.5);
      expect(turned).toBeLessThan(3);
      expect(jpeg).toBeLessThan(5);
    },
  );
});

test.each<[TestSource['encoding'], Handicap, repaired: number]>([
  ['srgb8', {}, 160],
  ['srgb8', { hasNoWebGL2: true }, 160],
  ['srgb16', {}, 160],
  ['linear16', {}, 160],
  ['hlg16', {}, 100],
])(
  'a repair is mixed into %s as sRGB code, and can be taken back (%j)',
  async (encoding, handicap, repaired) => {
    // Linear sources need about 32.5 here, which is the light of sRGB level 100. So one expected
    // value serves for all encodings.
    const level = encoding === 'linear16' ? 255 * srgbToLinear(100 / 255) : 100;
    const source = { ...picture(16, 16, () => [level, level, level]), encoding };
    // An alpha of 153 is 0.6, and so 0.4 * 100 + 0.6 * 200 = 160. In HLG the repair is not applied
    // and the level stays at 100.
    const patch = {
      rect: { x: 8, y: 8, w: 8, h: 8 },
      rgba: Uint8Array.from(range(64).flatMap(() => [200, 200, 200, 153])),
    };
    // A rectangle of 4 by 4 needs 64 bytes and gets 256. It has to be passed over without spoiling
    // the valid patch beside it.
    const misfit = { rect: { x: 0, y: 0, w: 4, h: 4 }, rgba: patch.rgba };
    // Without WebGL 2 the 16 bit output is refused, so that case is drawn on the live surface.
    const render: TestRender = { ...edit(), output: handicap.hasNoWebGL2 ? 'live' : 'kvr16-hlg' };
    // The second render has no repairs and comes from the same source, so it shows whether the
    // first has left anything behind.
    const results = await inPage(
      'render',
      source,
      [{ ...render, repairs: [patch, misfit] }, render],
      handicap,
    );
    const withRepair = picture(16, 16, (x, y) =>
      mapRgb([0, 0, 0], () => (x >= 8 && y >= 8 ? repaired : 100)),
    );
    expect(largestDifference(results[0] ?? chart, withRepair)).toBeLessThanOrEqual(1);
    expect(
      largestDifference(
        results[1] ?? chart,
        picture(16, 16, () => [100, 100, 100]),
      ),
    ).toBeLessThanOrEqual(1);
  },
);

test('a neutral edit keeps all 16 bits, and a record of nonsense draws as far as it makes sense', async () => {
  // The blue samples are 0, 1, 2 and 3, the smallest steps that 16 bits have. Any detour through 8
  // bits or dithering would break the exact comparison below.
  const source: TestSource = { ...picture(64, 4, (x, y) => [x * 4.03, 255, y / 257]), encoding: 'srgb16' };
  // Values of the wrong type or far out of range count as neutral, and so does a crop without a
  // size. The render after this one has a crop text that can not even be parsed.
  const nonsense = {
    paramsJson: '{"exposure":null,"contrast":"much","sharpness":-1e300,"hue":3}',
    cropJson: '{"cropRect":{"x":0,"y":0,"w":0,"h":null},"toneCurveEnabled":1,"baseRotationDelta90":"left"}',
  };
  const renders = [
    edit(),
    nonsense,
    { ...edit(), cropJson: '{' },
    edit({ exposure: 1e300 }),
    edit({ exposure: 5 }),
  ];
  const results = (await inPage('render', source, renders)).map(({ rgb }) => rgb);
  expect(results.slice(0, 3)).toEqual([source.rgb, source.rgb, source.rgb]);
  // An exposure beyond the range is drawn as its maximum of 5 and not ignored.
  expect(results[3]).toEqual(results[4]);
});

test.each<[string, TestSource['encoding'], Handicap, TestRender]>([
  ['raw16 export requires WebGL2 (got webgl1)', 'srgb16', { hasNoWebGL2: true }, edit()],
  ['native HEIF export requires WebGL2 RGBA16F output', 'srgb8', { hasNoWebGL2: true }, edit()],
  ['too large for this GPU', 'srgb8', { hasNoWebGL2: true, maxSize: 200 }, edit()],
  ['raw16 export texture allocation failed', 'srgb16', { isOutOfMemory: true }, edit()],
  ['could not be handed to the GPU', 'srgb8', { isOutOfMemory: true }, edit()],
  ['context was lost', 'srgb8', { losesContextAtDraw: true }, { ...edit(), output: 'jpeg' }],
  ['leaves no pixels', 'srgb8', {}, edit({}, { cropRect: { x: 0, y: 0, w: 1, h: 0.1 } })],
])('fails with "%s" rather than give a wrong picture', async (message, encoding, handicap, render) => {
  // The source is wider than the limit of 200 in the case of the small GPU. It has only two rows,
  // so a crop to 0.1 of the height leaves a fifth of a row, which is no pixel.
  const source = { ...picture(300, 2, () => [9, 9, 9]), encoding };
  await expect(renderOne(source, render, handicap)).rejects.toThrow(message);
});

test('a render gives its context back, whether it succeeds, is aborted or fails', async () => {
  // Three renders run in turn, of which the second is aborted and the third gets a buffer one byte
  // short: 6 * 4 pixels with three channels of two bytes take 144. After all of them no context
  // may be alive.
  expect(await inPage('renderInARow', 3, { width: 6, height: 4 })).toEqual({
    liveContexts: 0,
    outcomes: [
      '6 x 4',
      expect.stringContaining('AbortError'),
      'Error: raw16 size mismatch: expected 144, got 143',
    ],
  });
});

test('the live surface zooms, redraws a part, reads back afresh and outlives the loss of its context', async () => {
  const [grey, brighter, red, light] = [
    [128, 128, 128],
    [176, 176, 176],
    [255, 0, 0],
    [200, 200, 200],
  ].map((rgb) => [...rgb, 255]);
  // Each stage has two colours, with an alpha of 255 added except after clearing, when nothing is
  // left at all. The brighter grey, 176, is what exposure 1 makes of 128 in the test by hand
  // above.
  const expected = {
    drawn: [grey, red],
    zoomedToRight: [red, red],
    leftRedrawn: [brighter, red],
    readBack: [brighter, brighter],
    restored: [red, grey],
    replaced: [light, light],
    refilled: [grey, grey],
    ofOtherSize: [light, light],
    cleared: [
      [0, 0, 0, 0],
      [0, 0, 0, 0],
    ],
  };
  // A precision of -0.5 allows a difference below 10 ** 0.5 / 2, about 1.58, so a level may be off
  // by one but not by two.
  expect(await inPage('useLiveSurface')).toEqual({
    shown: mapValues(expected, (colors) =>
      colors.map((color) => color?.map((level) => expect.closeTo(level, -0.5))),
    ),
    events: ['not drawn', 'AbortError', 'not drawn'],
  });
});
