// Runs in a page: corrects drawn pictures with the real renderer and the real services, and measures the outcome.
import { mean, meanBy, range } from 'es-toolkit';
import type { Rectangle } from '../../../common/base/rectangle.ts';
import type { Size } from '../../../common/base/size.ts';
import {
  applyGeometryAutoState,
  GEOMETRY_AUTO_OFF,
  type GeometryAuto,
} from '../../../common/edit/auto/autoGeometry.ts';
import { withAutoTone } from '../../../common/edit/auto/autoTone.ts';
import { brushSourceUvToDisplayUv } from '../../../common/edit/brushGeometry.ts';
import { DEFAULT_CROP } from '../../../common/edit/crop.ts';
import { DEFAULT_EDIT } from '../../../common/edit/edit.ts';
import { buildLensMaps, NO_LENS_CORRECTIONS } from '../../../common/edit/lens/profile.ts';
import type { Point } from '../../../common/edit/matrix.ts';
import {
  type DrawnPicture,
  drawHorizon,
  drawPicture,
  facadeOf,
} from '../../../common/testing/drawnPictures.ts';
import { applyBrushRepairToSource, EMPTY_MASK, paintSegment } from '../../brush/index.ts';
import { cropJsonOf, maskPngOf } from '../../brush/testing/storedMasks.ts';
import { readImage } from '../../platform/index.ts';
import { detectLevel, detectUpright, measureStillTone } from '../autoCorrections.ts';
import { brushCoordinateOptionsOf } from '../brushOverlay.ts';
import { type Drawing, drawingOf, outputSizeOf } from '../drawing.ts';
import { EditRenderer } from '../editRenderer.ts';
import { MaskRenderer } from '../maskRenderer.ts';
import { getSourceSize, type RenderSource } from '../renderSource.ts';

type Kind = 'image' | 'decode';

const imageOf = ({ rgba, width, height }: DrawnPicture) =>
  createImageBitmap(new ImageData(new Uint8ClampedArray(rgba.buffer), width, height));

async function sourceOf(picture: DrawnPicture, kind: Kind): Promise<RenderSource> {
  if (kind === 'image') return imageOf(picture);
  // Drops the alpha of each pixel and widens the other bytes by 257, so that 0 to 255 spans 0 to
  // 65535 exactly: 128 becomes 32896.
  const samples = Uint16Array.from(
    picture.rgba.filter((_, index) => index % 4 < 3),
    (byte) => byte * 257,
  );
  const { width, height } = picture;
  return { kind: 'nikon-raw16', width, height, pixelData: new Uint8Array(samples.buffer), isHLG: false };
}

/** As the editor has it: a decode is measured through the renderer, an image by itself. */
async function open(picture: DrawnPicture, kind: Kind, quarterTurns = 0) {
  const source = await sourceOf(picture, kind);
  const renderer = await EditRenderer.onCanvas(document.createElement('canvas'));
  await renderer.setSource(source);
  const preview = source instanceof ImageBitmap ? { image: source, quarterTurns } : null;
  return {
    source,
    renderer,
    drawing: { ...drawingOf(DEFAULT_EDIT), baseRotation90: quarterTurns },
    showing: (drawing: Drawing) => ({ preview, live: { renderer, source, drawing } }),
    // The size follows from the drawing, so a turn or a crop changes it. Scenes take width and
    // height from the result and not from the source.
    draw: (drawing: Drawing) => renderer.readPixels(drawing, outputSizeOf(drawing, getSourceSize(source))),
    [Symbol.dispose]: () => renderer.dispose(),
  };
}

/**
 * Adds a detected correction to the parameters that the drawing has already. The earlier state is
 * given as off even in a second pass, where the parameters hold the first correction. Without a
 * detection it throws, so that no scene measures an uncorrected picture by mistake.
 */
function corrected(drawing: Drawing, geometry: GeometryAuto | null): Drawing {
  if (!geometry) throw new Error('Nothing was detected');
  return { ...drawing, params: applyGeometryAutoState(drawing.params, GEOMETRY_AUTO_OFF, geometry) };
}

/**
 * Takes the green byte of the pixel that holds the point. A row below the picture gives 0, but an
 * x beyond the width would read from the next row.
 */
const greyAt = ({ data, width }: ImageData, x: number, y: number) =>
  data[(Math.floor(y) * width + Math.floor(x)) * 4 + 1] ?? 0;

/** The width of the walls at the top against that at the bottom: 1 when they stand upright. */
export async function facadeBeforeAndAfterUpright(kind: Kind, quarterTurns: 0 | 1) {
  const facade = facadeOf(600);
  // The point (x, y) shows what the facade has at (-y, x), so the facade's top lies at the left
  // until the drawing's quarter turn brings it up.
  const lying = drawPicture(400, 600, (x, y) => facade(-y, x));
  using still = await open(quarterTurns === 0 ? drawPicture(600, 400, facade) : lying, kind, quarterTurns);
  const geometry = await detectUpright(still.showing(still.drawing));
  return [still.drawing, corrected(still.drawing, geometry)].map((drawing) => {
    const shown = still.draw(drawing);
    // Counts the bright pixels of one row, at a tenth and at nine tenths of the height. With 300
    // at the top and 400 at the bottom the ratio is 0.75: the walls converge upwards.
    const wallsAt = (y: number) =>
      range(shown.width).filter((x) => greyAt(shown, x, y * shown.height) > 130).length;
    return wallsAt(0.1) / wallsAt(0.9);
  });
}

/** The degrees by which the horizon is still off after each of two corrections. */
export async function horizonAfterLevellingTwice(kind: Kind, degrees: number) {
  using still = await open(drawHorizon(900, 600, degrees), kind);
  const once = corrected(still.drawing, detectLevel(still.showing(still.drawing)));
  // The second detection sees the picture as the first has levelled it, so a correction that
  // overshoots, or that is lost when the next is added, shows in the second angle.
  const twice = corrected(once, detectLevel(still.showing(once)));
  return [once, twice].map((drawing) => {
    const shown = still.draw(drawing);
    const skyAt = (x: number) =>
      range(shown.height).filter((y) => greyAt(shown, x * shown.width, y) > 130).length;
    // The two columns lie 0.8 of the width apart, and the difference of their bright pixels is the
    // rise over that run. In a picture 900 wide the run is 720, so a difference of 12.6 pixels
    // means about 1 degree.
    return (Math.atan2(skyAt(0.9) - skyAt(0.1), 0.8 * shown.width) * 180) / Math.PI;
  });
}

/** The edit of a dark picture after each of two Autos. */
export async function editsAfterAutoToneTwice(kind: Kind) {
  using still = await open(
    drawPicture(300, 200, (x) => 55 + x / 3),
    kind,
  );
  const conditions = { cameraMatchAmount: 0, cameraMatchSignature: null, lensCorrectionSignature: null };
  // Measures the picture as the given edit shows it, and returns that same edit when there are no
  // statistics. The second call therefore starts from what the first has brought about, and the
  // pair tells whether Auto settles.
  const auto = (edit: typeof DEFAULT_EDIT) => {
    const statistics = measureStillTone(still.showing(drawingOf(edit)), true);
    return statistics
      ? withAutoTone(edit, statistics, {
          cause: 'button',
          conditions,
          takesCurves: true,
          isHlgSdkMode: false,
        })
      : edit;
  };
  const once = auto(DEFAULT_EDIT);
  return [once, auto(once)];
}

const SKY_SIZE: Size = { width: 600, height: 400 };
/**
 * In pixels from the top left corner, while the drawing function counts from the middle. The
 * centre (380, 130) is the middle (300, 200) moved by (80, -70), which is where the dark square is
 * drawn: the two must change together.
 */
const DUST: Rectangle = { x: 376, y: 126, w: 8, h: 8 };
/**
 * Reaches 4 pixels beyond the dust on every side, so that no dark edge is left unpainted.
 */
const PAINT: Rectangle = { x: 372, y: 122, w: 16, h: 16 };

/**
 * The sky runs from a grey of about 130 at the left to 190 at the right, and is 168 around the
 * dust. The thresholds of the scenes below rely on this distance from the dust's 0.
 */
const dustySky = () =>
  drawPicture(600, 400, (x, y) => (Math.abs(x - 80) < 4 && Math.abs(y + 70) < 4 ? 0 : 160 + x / 10));

/**
 * Combines rotation, perspective, an off-centre crop and a lens distortion, none of them neutral.
 * A mapping that leaves out one of them, or takes them in another order than the renderer, puts
 * the dust in the wrong place.
 */
function distorted(drawing: Drawing): Drawing {
  const maps = buildLensMaps(33, (u, v) => {
    // The pull towards the centre grows with the square of the distance: none in the middle, and a
    // scale of 0.85 in a corner, where (0, 0) is given the point (0.075, 0.075).
    const scale = 1 - 0.3 * ((u - 0.5) ** 2 + (v - 0.5) ** 2);
    const [x, y] = [0.5 + (u - 0.5) * scale, 0.5 + (v - 0.5) * scale];
    return { mapA: [x, y, x, y], mapB: [x, y, 1, 7] };
  });
  const availableCorrections = { ...NO_LENS_CORRECTIONS, distortion: true };
  return {
    ...drawing,
    params: { ...drawing.params, rotation: 8, transformH: -60, transformV: 100 },
    cropRect: { x: 0.15, y: 0.1, w: 0.8, h: 0.75 },
    lensfunProfile: { candidateKey: 'lens', candidateLabel: 'Lens', availableCorrections, ...maps },
  };
}

/** Distances are in pixels from where the mapping puts the dust. */
export async function dustPaintedOut(kind: Kind) {
  using still = await open(dustySky(), kind, 1);
  const drawing = distorted(still.drawing);
  const before = still.draw(drawing);
  const options = brushCoordinateOptionsOf(drawing, still.source, before);
  // Where the dust should appear by calculation alone, as a part of the shown picture's width and
  // height. The pixels drawn below are compared with this place.
  const place = brushSourceUvToDisplayUv((DUST.x + DUST.w / 2) / 600, (DUST.y + DUST.h / 2) / 400, options);
  if (!place) throw new Error('The dust is not in the picture');
  const [x, y] = [place.u * before.width, place.v * before.height];

  const cropJson = cropJsonOf([{ maskPng: await maskPngOf(SKY_SIZE, [PAINT]) }]);
  // The picture without repairs has to be read before this, since the renderer keeps the patches
  // for what it draws from here on, the JPEG included.
  still.renderer.setRepairs(await applyBrushRepairToSource(still.source, cropJson, { purpose: 'export' }));
  const after = still.draw(drawing);
  const jpeg = await createImageBitmap(new Blob([(await still.renderer.renderJpeg(drawing)).bytes]));

  // Half a pixel is added because a pixel's distance is taken from its centre and not from its
  // corner.
  const offsets = range(before.width * before.height).map((pixel) => ({
    dx: (pixel % before.width) + 0.5 - x,
    dy: Math.floor(pixel / before.width) + 0.5 - y,
    was: before.data[pixel * 4 + 1] ?? 0,
    is: after.data[pixel * 4 + 1] ?? 0,
  }));
  // Painting turns a grey of 0 into about 168, so a gain above 80 finds the dust itself and leaves
  // out the edges that were already blended with much sky.
  const dust = offsets.filter(({ was, is }) => is - was > 80);
  const meanOf = (axis: 'dx' | 'dy') => dust.reduce((sum, offset) => sum + offset[axis], 0) / dust.length;
  // The middle of the brightened pixels against the calculated place gives the mapping error,
  // which is NaN when nothing was brightened enough. The farthest change counts even the slightest
  // difference, to show whether the repair has touched distant parts; with no change at all it is
  // -Infinity.
  return {
    mappingError: Math.hypot(meanOf('dx'), meanOf('dy')),
    farthestChange: Math.max(
      ...offsets.filter(({ was, is }) => was !== is).map(({ dx, dy }) => Math.hypot(dx, dy)),
    ),
    greyBefore: greyAt(before, x, y),
    greyAfter: greyAt(after, x, y),
    greyInJpeg: readImage(jpeg, jpeg, { x: Math.floor(x), y: Math.floor(y), w: 1, h: 1 })[1],
  };
}

/** The rectangles that are repaired when one region has this mask, and another was painted on a smaller preview. */
export async function repairedBeside(maskPng: string, purpose: 'export' | 'preview') {
  // On a preview of half the size, this square covers the same place as PAINT: 186, 61 and 8
  // doubled are 372, 122 and 16.
  const onPreview = await maskPngOf({ width: 300, height: 200 }, [{ x: 186, y: 61, w: 8, h: 8 }]);
  const cropJson = cropJsonOf([{ maskPng }, { maskPng: onPreview }]);
  const patches = await applyBrushRepairToSource(await imageOf(dustySky()), cropJson, { purpose });
  return patches.map(({ rect }) => rect);
}

/** How far from the dust its mask is shown, in pixels, and how opaque; on a source so many times as large. */
export async function maskOverDust(scale: number) {
  using still = await open(dustySky(), 'decode', 1);
  const drawing = distorted(still.drawing);
  const picture = still.draw(drawing);
  const size = { width: SKY_SIZE.width * scale, height: SKY_SIZE.height * scale };
  // A segment that ends where it begins leaves a single round dab. Its radius of 6 covers the
  // dust, whose corners are 5.7 pixels from its middle; everything grows with the scale, so at 2
  // the dab has a radius of 12 on a source of 1200 by 800.
  const dabAt = (point: Point) =>
    paintSegment(EMPTY_MASK, { from: point, to: point, radius: 6 * scale, isErasing: false }, size);

  const [canvas, life] = [document.createElement('canvas'), new AbortController()];
  // Has the scaled size but no pixels, so that a large source costs no memory. The picture to
  // compare with comes from the small one.
  const source = { kind: 'nikon-raw16', ...size, pixelData: new Uint8Array(), isHLG: false } as const;
  const renderer = await MaskRenderer.onCanvas(canvas, source, life.signal);
  const view = { size: { width: picture.width, height: picture.height }, region: DEFAULT_CROP };
  // A dab in the middle comes first and must be gone after the second draw. Were it to remain, it
  // would pull the measured middle of the mask away from the dust.
  renderer.draw(dabAt({ x: 300 * scale, y: 200 * scale }), drawing, view);
  renderer.draw(dabAt({ x: (DUST.x + DUST.w / 2) * scale, y: (DUST.y + DUST.h / 2) * scale }), drawing, view);
  const overlay = readImage(canvas, canvas);
  life.abort();

  const middleOf = (isPart: (at: number) => boolean) => {
    const pixels = range(picture.width * picture.height).filter((pixel) => isPart(pixel * 4));
    // The mean index divided by the width is the mean row plus a fraction for the mean column:
    // pixels around row 100 and column 200 of 400 give 100.5. Dust and mask are measured alike, so
    // the fraction hardly enters their distance.
    const [x, y] = [meanBy(pixels, (each) => each % picture.width), mean(pixels) / picture.width];
    return { x, y };
  };
  // Only opaque pixels count, since a transparent one outside the picture can be just as dark as
  // the dust.
  const dust = middleOf((at) => picture.data[at + 3] === 255 && (picture.data[at + 1] ?? 0) < 80);
  const mask = middleOf((at) => (overlay[at + 3] ?? 0) > 70);
  const at = (Math.floor(dust.y) * picture.width + Math.floor(dust.x)) * 4;
  return { distance: Math.hypot(mask.x - dust.x, mask.y - dust.y), rgba: [...overlay.subarray(at, at + 4)] };
}
