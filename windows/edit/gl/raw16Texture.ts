/*
 * Puts a 16-bit RGB picture into a texture array with one layer for each tile, and mixes repairs
 * into it. An upload checks the size, reuses or allocates storage, and then writes strip by strip
 * with pauses between. The source's samples stay referenced afterwards, because every repair is
 * worked out from them and not from what the texture holds.
 */
import { isEqual } from 'es-toolkit';
import { asUint16View } from '../../../common/base/bytes.ts';
import { linearToSrgb, srgbToLinear } from '../../../common/color/transferFunctions.ts';
import type { PixelRect, RepairPatch } from '../../../common/edit/pixelRect.ts';
import type { Raw16RenderSource } from '../renderSource.ts';
import { pauseBetweenStrips, stripSizeOf, stripsOf, type TileLayout, tileLayoutOf } from '../tiling.ts';
import { TEXTURE_UNITS } from '../uniforms.ts';
import {
  bindTexture,
  createTexture,
  drainGlErrors,
  type GL,
  isWebGL2,
  maxSizeOf,
  throwOnGlError,
  untilGpuIsDone,
} from './context.ts';
import {
  forEachRepairedSample,
  type Raw16Storage,
  type SourceTexture,
  writeToTiles,
} from './sourceTexture.ts';

const ALLOCATION_FAILED = 'raw16 export texture allocation failed';

/** Uploads the samples as they are, as integers, a strip at a time. `takeSpare` hands over storage that is free. */
export async function uploadRaw16Texture(
  gl: GL,
  source: Raw16RenderSource,
  signal: AbortSignal,
  takeSpare: () => Raw16Storage | null,
): Promise<SourceTexture> {
  if (!isWebGL2(gl)) throw new Error('raw16 export requires WebGL2 (got webgl1)');
  // Three channels of two bytes each: 100 x 50 pixels need 30000 bytes.
  const expected = source.width * source.height * 6;
  if (source.pixelData.length !== expected) {
    throw new Error(`raw16 size mismatch: expected ${expected}, got ${source.pixelData.length}`);
  }

  const samples = asUint16View(source.pixelData);
  const layout = tileLayoutOf(source, maxSizeOf(gl));
  // Making the context, and making room for the picture, each take as long as a strip or two.
  await pauseBetweenStrips(signal);
  // The spare is taken only here, so a failure in the steps above leaves it with its keeper.
  const storage = await storageFor(gl, layout, takeSpare(), signal);
  const { texture, hasAlpha } = storage;
  const bind = () => bindTexture(gl, TEXTURE_UNITS.raw16, gl.TEXTURE_2D_ARRAY, texture);
  const write = (rect: PixelRect, rgb: Uint16Array) => {
    // `writeToTiles` writes into the array that is bound, and draws may have bound another since
    // the last write.
    bind();
    writeToTiles(gl, layout, rect, hasAlpha ? withAlpha(rgb) : rgb);
  };

  try {
    for (const strip of stripsOf(source, stripSizeOf(source))) {
      await pauseBetweenStrips(signal);
      // Strips must span the full width for this offset to hold. One with y = 10, w = 100 and h =
      // 20 takes the samples from 3000 up to 9000.
      write(strip, samples.subarray(strip.y * strip.w * 3, (strip.y + strip.h) * strip.w * 3));
      throwOnGlError(gl, ALLOCATION_FAILED);
    }
  } catch (error) {
    // This also frees a reused spare, which `takeSpare` has already let go of.
    gl.deleteTexture(texture);
    throw error;
  }

  return {
    layout,
    storage,
    bind,
    repair(gone, added) {
      // Restoring comes first, so that it can't wipe out a new patch that overlaps an old one.
      const original = (rect: PixelRect) => cropSamples(samples, source.width, rect);
      for (const { rect } of gone) write(rect, original(rect));
      for (const patch of added) write(patch.rect, mixRepair(original(patch.rect), patch, source));
    },
    [Symbol.dispose]: () => gl.deleteTexture(texture),
  };
}

async function storageFor(
  gl: WebGL2RenderingContext,
  layout: TileLayout,
  spare: Raw16Storage | null,
  signal: AbortSignal,
): Promise<Raw16Storage> {
  // Clears older errors, so that `allocate` doesn't take them for a refusal of its first format.
  drainGlErrors(gl);
  // Layouts are compared by value, and the spare brings its own `hasAlpha` along, so writes keep
  // to the format it was allocated with.
  if (spare && isEqual(spare.layout, layout)) return spare;
  if (spare) gl.deleteTexture(spare.texture);
  return { ...(await allocate(gl, layout, signal)), layout };
}

/** Some drivers refuse 16-bit textures of three channels. */
async function allocate(gl: WebGL2RenderingContext, { size, tiles }: TileLayout, signal: AbortSignal) {
  // Three channels are tried first, as they need 6 bytes for a texel instead of 8.
  for (const format of [gl.RGB16UI, gl.RGBA16UI]) {
    const texture = createTexture(gl, TEXTURE_UNITS.raw16, gl.TEXTURE_2D_ARRAY, gl.NEAREST);
    gl.texStorage3D(gl.TEXTURE_2D_ARRAY, 1, format, ...size, tiles.length);
    await untilGpuIsDone(gl);
    // An abort may arrive during the wait. The texture is then freed before the throw, even if its
    // allocation worked.
    if (gl.getError() === gl.NO_ERROR && !signal.aborted)
      return { texture, hasAlpha: format === gl.RGBA16UI };
    gl.deleteTexture(texture);
    signal.throwIfAborted();
  }
  throw new Error(ALLOCATION_FAILED);
}

function withAlpha(rgb: Uint16Array): Uint16Array {
  const rgba = new Uint16Array((rgb.length / 3) * 4).fill(65535);
  // Each whole pixel before a sample shifts it by one place for alpha: index 4, the second pixel's
  // green, goes to 5.
  for (let index = 0; index < rgb.length; index++) rgba[index + Math.floor(index / 3)] = rgb[index] ?? 0;
  return rgba;
}

function cropSamples(samples: Uint16Array, width: number, { x, y, w, h }: PixelRect): Uint16Array {
  // A copy, which `mixRepair` can overwrite without changing the source's samples.
  const crop = new Uint16Array(w * h * 3);
  for (let row = 0; row < h; row++) {
    // With a width of 100, a rectangle at x = 10, y = 2 starts at (200 + 10) * 3 = 630.
    const start = ((y + row) * width + x) * 3;
    crop.set(samples.subarray(start, start + w * 3), row * w * 3);
  }
  return crop;
}

/** Repairs are mixed as sRGB code, also into a linear source. */
function mixRepair(
  rgb: Uint16Array,
  patch: RepairPatch,
  { raw16LinearInput }: Raw16RenderSource,
): Uint16Array {
  // Pixels of weight 0 are not visited, and so keep their exact 16-bit samples.
  forEachRepairedSample(patch, 3, (index, repaired, weight) => {
    const sample = (rgb[index] ?? 0) / 65535;
    const code = raw16LinearInput ? linearToSrgb(sample) : sample;
    // A code of 0.5 with a repair of 1 at weight 0.25 gives 0.625, which is stored as 40959 when
    // the source isn't linear.
    const mixed = code + (repaired - code) * weight;
    rgb[index] = Math.round((raw16LinearInput ? srgbToLinear(mixed) : mixed) * 65535);
  });
  return rgb;
}

/** An integer sampler needs an integer texture at every draw, also when the source is an image. */
export function createDummyRaw16Texture(gl: WebGL2RenderingContext): WebGLTexture {
  const texture = createTexture(gl, TEXTURE_UNITS.raw16, gl.TEXTURE_2D_ARRAY, gl.NEAREST);
  gl.texStorage3D(gl.TEXTURE_2D_ARRAY, 1, gl.RGBA16UI, 1, 1, 1);
  return texture;
}
