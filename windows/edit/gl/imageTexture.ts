/*
 * Puts an image into one or more 8-bit RGBA textures and lays repairs over it there. The image is
 * cut by a tile layout: under WebGL 2 each texture is an array with a tile per layer, under WebGL
 * 1 there is one plain texture, and both are used through the same methods. The returned source
 * keeps one list of textures and one mipmap flag. A repair changes the pixels and makes the
 * mipmaps stale; the next smoothed bind renews them.
 */
import { chunk } from 'es-toolkit';
import type { PixelRect, RepairPatch } from '../../../common/edit/pixelRect.ts';
import { getSourceSize, type RenderImage } from '../renderSource.ts';
import { type TileLayout, tileLayoutOf, tilesPerTexture } from '../tiling.ts';
import { TEXTURE_UNITS } from '../uniforms.ts';
import {
  bindTexture,
  createTexture,
  drainGlErrors,
  type GL,
  isWebGL2,
  maxSizeOf,
  throwOnGlError,
} from './context.ts';
import { forEachRepairedSample, piecesInTiles, type SourceTexture, writeToTiles } from './sourceTexture.ts';

/** What differs between WebGL 1 and 2. All methods act on the bound texture; `read` also needs a bound framebuffer. */
interface ImageStorage {
  target: GLenum;
  fill(image: RenderImage): void;
  read(texture: WebGLTexture, rect: PixelRect, into: Uint8Array): void;
  write(rect: PixelRect, rgba: Uint8Array): void;
  updateMipmaps(): void;
}

/** One of the textures that hold an image. */
interface ImagePart {
  unit: number;
  texture: WebGLTexture;
  storage: ImageStorage;
}

const IMAGE_UNITS = [TEXTURE_UNITS.image, TEXTURE_UNITS.image2, TEXTURE_UNITS.image3, TEXTURE_UNITS.image4];

/** With its mipmaps, an image of more pixels could be too much for a single texture. */
const MAX_UNCUT_PIXELS = 2 ** 27;
const LARGE_IMAGE_TILE = 8192;

/** The browser converts an embedded colour profile to sRGB on the way. Mipmaps need WebGL 2. */
export function uploadImageTexture(gl: GL, image: RenderImage): SourceTexture {
  const size = getSourceSize(image);
  // An image of 16384 by 8192 has exactly 2 ** 27 pixels, so only the GPU's own limit can cut it;
  // one more row also limits its tiles to 8192 a side.
  const isLarge = isWebGL2(gl) && size.width * size.height > MAX_UNCUT_PIXELS;
  const maxSize = maxSizeOf(gl);
  const layout = tileLayoutOf(size, isLarge ? Math.min(maxSize, LARGE_IMAGE_TILE) : maxSize);
  const parts: ImagePart[] = [];
  const dispose = () => {
    for (const { texture } of parts) gl.deleteTexture(texture);
  };
  drainGlErrors(gl);
  try {
    for (const [index, tiles] of chunk(layout.tiles, tilesPerTexture(layout)).entries()) {
      const storage = isWebGL2(gl) ? tiledStorage(gl, { ...layout, tiles }) : plainStorage(gl, layout);
      const unit = IMAGE_UNITS[index] ?? TEXTURE_UNITS.image;
      // Listed before it is filled, so that a failed upload deletes this texture too.
      parts.push({ unit, texture: createTexture(gl, unit, storage.target, gl.LINEAR), storage });
      storage.fill(image);
      throwOnGlError(gl, 'The picture could not be handed to the GPU');
    }
  } catch (error) {
    dispose();
    throw error;
  }

  let hasMipmaps = false;
  const forEachBound = (act: (part: ImagePart) => void) => {
    for (const part of parts) {
      bindTexture(gl, part.unit, part.storage.target, part.texture);
      act(part);
    }
  };
  // The pixels under each repair, read from the textures: the browser might decode the whole image for each rectangle.
  const originals = new WeakMap<RepairPatch, Uint8Array>();
  const write = (rect: PixelRect, rgba: Uint8Array) =>
    forEachBound(({ storage }) => storage.write(rect, rgba));
  // Each texture fills in only what its tiles hold, so the original is complete once all have been
  // read. It includes earlier repairs that overlap the patch.
  const lay = (patch: RepairPatch) => {
    const original = new Uint8Array(patch.rgba.length);
    forEachBound(({ storage, texture }) => storage.read(texture, patch.rect, original));
    originals.set(patch, original);
    write(patch.rect, mixRepair(original, patch));
  };
  const takeBack = (patch: RepairPatch) => {
    const original = originals.get(patch);
    if (original) write(patch.rect, original);
  };

  return {
    layout,
    // Binds the textures even when their mipmaps are current. An unsmoothed bind leaves stale
    // mipmaps for a later smoothed one to renew.
    bind(isSmoothed) {
      const needsMipmaps = isSmoothed && !hasMipmaps;
      forEachBound(({ storage }) => needsMipmaps && storage.updateMipmaps());
      hasMipmaps ||= isSmoothed;
    },
    repair(gone, added) {
      const framebuffer = gl.createFramebuffer();
      gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
      // Goes backwards because a later patch's original contains the earlier repairs beneath it;
      // restored last, it would bring them back. Only then do the added patches save their
      // originals.
      gone.toReversed().forEach(takeBack);
      added.forEach(lay);
      gl.deleteFramebuffer(framebuffer);
      hasMipmaps = false;
    },
    [Symbol.dispose]: dispose,
  };
}

/**
 * Repaired samples run from 0 to 1, the original's from 0 to 255. An original of 100 with a repair
 * of 0.8 at weight 0.25 gives 75 + 51 = 126.
 */
function mixRepair(original: Uint8Array, patch: RepairPatch): Uint8Array {
  const mixed = original.slice();
  forEachRepairedSample(patch, 4, (index, repaired, weight) => {
    mixed[index] = Math.round((original[index] ?? 0) * (1 - weight) + repaired * 255 * weight);
  });
  return mixed;
}

function tiledStorage(gl: WebGL2RenderingContext, layout: TileLayout): ImageStorage {
  const target = gl.TEXTURE_2D_ARRAY;
  return {
    target,
    fill(image) {
      // Enough levels to get down to a single pixel: a longest side of 8192 gives 13 + 1 = 14.
      const levels = Math.floor(Math.log2(Math.max(...layout.size))) + 1;
      gl.texStorage3D(target, levels, gl.RGBA8, ...layout.size, layout.tiles.length);
      gl.texParameteri(target, gl.TEXTURE_MIN_FILTER, gl.LINEAR_MIPMAP_LINEAR);
      layout.tiles.forEach((tile, layer) => {
        const { width, height } = getSourceSize(image);
        const pixels = tile.w < width || tile.h < height ? cutOut(image, tile) : image;
        gl.texSubImage3D(target, 0, 0, 0, layer, tile.w, tile.h, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
      });
    },
    read(texture, rect, into) {
      // Spaces the rows of each piece as in the whole rectangle: a piece that begins at its pixel
      // 60 is written from byte 240. The setting belongs to the context, so it is reset afterwards
      // for other reads.
      gl.pixelStorei(gl.PACK_ROW_LENGTH, rect.w);
      for (const { layer, inTile, firstPixel } of piecesInTiles(rect, layout)) {
        gl.framebufferTextureLayer(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, texture, 0, layer);
        gl.readPixels(
          inTile.x,
          inTile.y,
          inTile.w,
          inTile.h,
          gl.RGBA,
          gl.UNSIGNED_BYTE,
          into,
          firstPixel * 4,
        );
      }
      gl.pixelStorei(gl.PACK_ROW_LENGTH, 0);
    },
    write: (rect, rgba) => writeToTiles(gl, layout, rect, rgba),
    updateMipmaps: () => gl.generateMipmap(target),
  };
}

/** WebGL refuses an image beyond its limit even when it is to take only a part of it. */
function cutOut(image: RenderImage, { x, y, w, h }: PixelRect): OffscreenCanvas {
  const canvas = new OffscreenCanvas(w, h);
  // Kept off the GPU, which couldn't hold the image for this either.
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('The picture could not be cut into tiles');
  // The negative offset brings the tile's corner to the canvas origin; what lies outside the
  // canvas is dropped.
  context.drawImage(image, -x, -y);
  return canvas;
}

function plainStorage(gl: WebGLRenderingContext, { tiles }: TileLayout): ImageStorage {
  if (tiles.length > 1) {
    throw new Error(
      `The picture is too large for this GPU, which takes ${maxSizeOf(gl)} pixels a side without WebGL2`,
    );
  }
  const target = gl.TEXTURE_2D;
  return {
    target,
    fill: (image) => gl.texImage2D(target, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, image),
    read(texture, { x, y, w, h }, into) {
      gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, target, texture, 0);
      gl.readPixels(x, y, w, h, gl.RGBA, gl.UNSIGNED_BYTE, into);
    },
    write: ({ x, y, w, h }, rgba) => gl.texSubImage2D(target, 0, x, y, w, h, gl.RGBA, gl.UNSIGNED_BYTE, rgba),
    // The texture keeps the linear filter of its creation, which reads no mipmaps. WebGL 1 can't
    // make them for sides that aren't powers of two.
    updateMipmaps() {},
  };
}
