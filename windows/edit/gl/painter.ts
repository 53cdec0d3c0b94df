import { difference } from 'es-toolkit';
import type { Rectangle } from '../../../common/base/rectangle.ts';
import type { Size } from '../../../common/base/size.ts';
import type { PixelRect, RepairPatch } from '../../../common/edit/pixelRect.ts';
import type { Drawing } from '../drawing.ts';
import type { SourceFacts } from '../renderSource.ts';
import { tilesPerTexture } from '../tiling.ts';
import {
  effectiveLensProfileOf,
  featuresOf,
  type RenderTarget,
  TEXTURE_UNITS,
  uniformsOf,
} from '../uniforms.ts';
import { bindTexture, type GL, isWebGL2, maxSizeOf, throwIfLost, throwOnGlError } from './context.ts';
import { EditPrograms } from './editPrograms.ts';
import { LookupTextures } from './lookupTextures.ts';
import { bindQuad } from './program.ts';
import { createDummyRaw16Texture } from './raw16Texture.ts';
import type { Raw16Storage, SourceTexture } from './sourceTexture.ts';

interface Picture {
  facts: SourceFacts;
  texture: SourceTexture;
  repairs: readonly RepairPatch[];
}

/** All that belongs to one WebGL context, and the draw itself. A restored context gets a new painter. */
export class Painter {
  readonly gl: GL;
  readonly maxSize: number;
  readonly programs: EditPrograms;
  readonly #lookups: LookupTextures;
  readonly #dummyRaw16: WebGLTexture | null;
  #picture: Picture | null = null;
  #spare: Raw16Storage | null = null;

  constructor(gl: GL, signal: AbortSignal) {
    this.gl = gl;
    this.maxSize = maxSizeOf(gl);
    this.programs = new EditPrograms(gl, signal);
    this.#lookups = new LookupTextures(gl);
    this.#dummyRaw16 = isWebGL2(gl) ? createDummyRaw16Texture(gl) : null;
    gl.pixelStorei(gl.UNPACK_ALIGNMENT, 1);
    // The shader dithers by itself.
    gl.disable(gl.DITHER);
    bindQuad(gl);
  }

  get hasPicture(): boolean {
    return this.#picture !== null;
  }

  get source(): SourceFacts {
    return this.#requirePicture().facts;
  }

  /** Takes over the texture, and frees the one before. */
  setPicture(picture: Omit<Picture, 'repairs'> | null): void {
    this.#picture?.texture[Symbol.dispose]();
    this.#picture = picture && { ...picture, repairs: [] };
  }

  /**
   * Gives up a 16-bit picture but keeps its storage. The next still mostly has the same size, and freeing and
   * allocating take about as long as filling.
   */
  keepStorageAsSpare(): void {
    const storage = this.#picture?.texture.storage;
    if (!storage) return;
    this.#spare = storage;
    this.#picture = null;
  }

  /** Hands over the kept storage. Each 16-bit upload takes it, to fill it or to free it, so there is one at most. */
  takeSpare(): Raw16Storage | null {
    const spare = this.#spare;
    this.#spare = null;
    return spare;
  }

  /** Repairs are 8-bit sRGB, which an HLG source can't take. */
  setRepairs(patches: readonly RepairPatch[]): void {
    const picture = this.#picture;
    if (!picture || picture.facts.encoding === 'hlg16') return;
    const fitting = patches.filter((patch) => fitsSource(patch, picture.facts));
    if (fitting.length < patches.length)
      console.warn('[EditMode] ignored a repair that does not fit the source');
    const gone = difference(picture.repairs, fitting);
    const added = difference(fitting, picture.repairs);
    if (gone.length + added.length === 0) return;
    picture.repairs = fitting;
    picture.texture.repair(gone, added);
    throwOnGlError(this.gl, 'The repairs could not be applied');
  }

  /** Waits until the program is built that fits the drawing. */
  async prepare(drawing: Drawing, target: RenderTarget): Promise<void> {
    await this.programs.build(this.#inputsOf(drawing, target).features);
  }

  /** Fills the viewport with a region of the edited picture, given in fractions. */
  paint(drawing: Drawing, target: RenderTarget, { x, y, w, h }: Rectangle, pixelOffset = [0, 0]): void {
    const { gl } = this;
    const { facts, texture } = this.#requirePicture();
    const { values, features } = this.#inputsOf(drawing, target);
    const program = this.programs.readyFor(features);
    if (!program) throw new Error('The edit program is not built yet');

    const lens = effectiveLensProfileOf(drawing, facts);
    if (lens) this.#lookups.setLensProfile(lens);
    if (values.uToneCurveEnabled) this.#lookups.setToneCurves(drawing.toneCurveChannels);
    if (this.#dummyRaw16 && isWebGL2(gl))
      bindTexture(gl, TEXTURE_UNITS.raw16, gl.TEXTURE_2D_ARRAY, this.#dummyRaw16);
    texture.bind(target.isSmoothed);
    program({
      ...values,
      uRegion: [x, y, w, h],
      uPixelOffset: pixelOffset,
      uToneCurveSize: this.#lookups.toneCurveSize,
      uTileSize: texture.layout.size,
      uTileStep: texture.layout.step,
      uTileCount: texture.layout.count,
      uTilesPerTexture: tilesPerTexture(texture.layout),
    });
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
  }

  /** Draws a part of an output upside down, since pixels are read back bottom row first. */
  paintForReading(
    drawing: Drawing,
    target: RenderTarget,
    { width, height }: Size,
    { x, y, w, h }: PixelRect,
  ): void {
    this.gl.viewport(0, 0, w, h);
    this.paint(drawing, target, { x: x / width, y: (y + h) / height, w: w / width, h: -h / height }, [x, y]);
  }

  #inputsOf(drawing: Drawing, target: RenderTarget) {
    const { facts, texture } = this.#requirePicture();
    const values = uniformsOf(drawing, facts, target);
    if (!isWebGL2(this.gl)) values.uLensfunEnabled = 0;
    return { values, features: featuresOf(values, texture.layout.tiles.length > 1) };
  }

  #requirePicture(): Picture {
    throwIfLost(this.gl);
    if (!this.#picture) throw new Error('There is no picture to draw');
    return this.#picture;
  }
}

function fitsSource({ rect: { x, y, w, h }, rgba }: RepairPatch, { width, height }: Size): boolean {
  return x >= 0 && y >= 0 && x + w <= width && y + h <= height && rgba.length === w * h * 4;
}
