/**
 * Makes the pictures with which the picker shows the camera's looks, from a drawing of our own. They hint at each look;
 * the real ones are rendered by the camera maker's SDK. Run `node scripts/lookSamples.ts` after changing either file.
 */
import { mkdir } from 'node:fs/promises';
import path from 'node:path';
import sharp from 'sharp';
import { clampUnit, mixNumber } from '../common/base/numbers.ts';
import { lumaOf } from '../common/color/luma.ts';

/** On sRGB values from 0 to 1. */
interface Look {
  /**
   * 0 leaves grey, 1 changes nothing, and more drives the channels further from the pixel's luma.
   */
  saturation?: number;
  /**
   * 1 changes nothing. More makes the curve steeper around the middle, less makes it flatter.
   */
  contrast?: number;
  /** Below 1 brightens the middle tones. */
  gamma?: number;
  /** What black and white become. */
  black?: string;
  /**
   * Six hex digits without "#": Buffer.from would stop at that sign, and reading the channels
   * would then throw.
   */
  white?: string;
}

/**
 * The keys become the names of the JPEGs. A renamed key leaves its former picture behind, since
 * the folder isn't emptied.
 */
const LOOKS: Record<string, Look> = {
  standard: { saturation: 1.05, contrast: 1.08 },
  neutral: { saturation: 0.88, contrast: 0.95 },
  vivid: { saturation: 1.45, contrast: 1.25 },
  monochrome: { saturation: 0, contrast: 1.1 },
  flat: { saturation: 0.8, contrast: 0.7 },
  portrait: { saturation: 0.95, gamma: 0.9, white: 'fff9f5' },
  landscape: { saturation: 1.3, contrast: 1.15, white: 'f6ffff' },
  'rich-tone-portrait': { saturation: 1.12, contrast: 1.05, gamma: 0.97, white: 'fcf5ee' },
  'flat-monochrome': { saturation: 0, contrast: 0.7 },
  'deep-tone-monochrome': { saturation: 0, contrast: 1.15, gamma: 1.35 },
  dream: { saturation: 0.7, gamma: 0.8, black: '40302a', white: 'ffeedd' },
  morning: { saturation: 0.85, gamma: 0.8, black: '14283c', white: 'ecfbff' },
  pop: { saturation: 1.8, contrast: 1.15, gamma: 0.9 },
  sunday: { saturation: 0.9, contrast: 1.35, gamma: 0.75, white: 'fff6ec' },
  somber: { saturation: 1.15, gamma: 1.45, white: 'dfe4e0' },
  drama: { saturation: 0.8, contrast: 1.55, gamma: 1.3 },
  silence: { saturation: 0.4, contrast: 0.85, black: '161c22', white: 'e8eef2' },
  bleach: { saturation: 0.35, contrast: 1.4, white: 'eefaee' },
  melancholic: { saturation: 0.55, contrast: 0.9, black: '2c1828', white: 'f8e2e6' },
  pure: { saturation: 0.7, gamma: 0.75, black: '143030', white: 'f0fffc' },
  denim: { saturation: 0.85, contrast: 1.15, black: '061c42', white: 'd8eeff' },
  toy: { saturation: 1.4, contrast: 1.3, gamma: 1.2, black: '14083c', white: 'fff4d0' },
  sepia: { saturation: 0.15, black: '28160a', white: 'ffe8c0' },
  blue: { saturation: 0.15, black: '061038', white: 'c4dcff' },
  red: { saturation: 0.15, black: '340606', white: 'ffc8b8' },
  pink: { saturation: 0.15, black: '401830', white: 'ffd8ec' },
  charcoal: { saturation: 0, contrast: 0.9, black: '262626', white: 'ececec' },
  graphite: { saturation: 0, contrast: 1.55 },
  binary: { saturation: 0, contrast: 12, gamma: 1.2 },
  carbon: { saturation: 0, contrast: 1.3, gamma: 1.8 },
};

/**
 * Saturation comes first, then gamma, contrast and the tint. The result is a new array, so the one
 * scene can serve every look.
 */
function withLook(rgb: Buffer, look: Look): Uint8Array {
  const { saturation = 1, contrast = 1, gamma = 1, black = '000000', white = 'ffffff' } = look;
  const [darkest, lightest] = [Buffer.from(black, 'hex'), Buffer.from(white, 'hex')];
  return rgb.map((value, index) => {
    // The bytes run red, green, blue without padding: index 7 is channel 1 of the pixel that
    // begins at 6.
    const channel = index % 3;
    const pixel = index - channel;
    const luma = lumaOf(rgb.readUInt8(pixel), rgb.readUInt8(pixel + 1), rgb.readUInt8(pixel + 2));
    // The clamp must come before the power. With luma 100, value 20 and saturation 1.8 the sum is
    // -44, and a negative number to a broken power is NaN.
    const level = clampUnit((luma + (value - luma) * saturation) / 255) ** gamma;
    // An S-curve that keeps 0, 0.5 and 1 in place: at contrast 2, a level of 0.25 becomes 0.0625 /
    // 0.625 = 0.1. The divisor can't be 0, as a level and its complement aren't both 0.
    const curved = level ** contrast / (level ** contrast + (1 - level) ** contrast);
    return Math.round(mixNumber(darkest.readUInt8(channel), lightest.readUInt8(channel), curved));
  });
}

const folder = path.join(import.meta.dirname, '../windows/edit/looks/picture-control-samples');
/**
 * Gives the size of the drawing and also tells sharp how to read the bare bytes back, so both must
 * agree.
 */
const raw = { width: 360, height: 240, channels: 3 } as const;
const drawing = sharp(path.join(import.meta.dirname, 'lookSamples.svg'), { density: 144 });
/**
 * Flattening removes the transparency. A fourth channel would shift the count by threes in
 * withLook.
 */
const scene = await drawing.resize(raw.width, raw.height).flatten().raw().toBuffer();

await mkdir(folder, { recursive: true });
for (const [key, look] of Object.entries(LOOKS))
  await sharp(withLook(scene, look), { raw })
    .jpeg({ quality: 80, mozjpeg: true })
    .toFile(path.join(folder, `${key}.jpg`));
