import type { Rectangle } from '../../common/base/rectangle.ts';
import type { Size } from '../../common/base/size.ts';
import { intersectionOf, type PixelRect } from '../../common/edit/pixelRect.ts';
import type { RegionMask } from '../brush/index.ts';
import { BRUSH_MASK_FRAG_SRC } from './brushOverlay.ts';
import type { Drawing } from './drawing.ts';
import { acquireContext, createTexture, type GL, isWebGL2, maxSizeOf, releaseContext } from './gl/context.ts';
import { LookupTextures } from './gl/lookupTextures.ts';
import { bindQuad, createWebGLProgramAsync, programUser, type UniformValues } from './gl/program.ts';
import { factsOf, type RenderSource } from './renderSource.ts';
import { VERT_SRC } from './shaders/shaderText.ts';
import { effectiveLensProfileOf, TEXTURE_UNITS, uniformsOf } from './uniforms.ts';

const MASK_UNIT = TEXTURE_UNITS.image;

export interface MaskView {
  /** The canvas's pixels. */
  size: Size;
  /** The part of the edited picture that fills the canvas, in fractions. */
  region: Rectangle;
}

/** Shows a region of the healing brush in red, where the same drawing shows the pixels under it. */
export class MaskRenderer {
  readonly #gl: GL;
  readonly #setUniforms: (values: UniformValues) => void;
  readonly #lookups: LookupTextures;
  readonly #source: RenderSource;
  /** Source pixels for each texel along a side: more than one for a source that the GPU can't hold in one texture. */
  readonly #step: number;
  readonly #bounds: PixelRect;
  #uploaded: RegionMask = new Map();

  /** For a canvas that never had a context. Aborting the signal releases the context, also later on. */
  static async onCanvas(canvas: HTMLCanvasElement, source: RenderSource, signal: AbortSignal) {
    const gl = acquireContext(canvas);
    signal.addEventListener('abort', () => releaseContext(gl));
    return new MaskRenderer(
      gl,
      await createWebGLProgramAsync(gl, VERT_SRC, BRUSH_MASK_FRAG_SRC, signal),
      source,
    );
  }

  private constructor(gl: GL, program: WebGLProgram, source: RenderSource) {
    const { width, height } = factsOf(source);
    this.#gl = gl;
    this.#source = source;
    this.#setUniforms = programUser(gl, program);
    this.#lookups = new LookupTextures(gl);
    this.#step = 2 ** Math.max(0, Math.ceil(Math.log2(Math.max(width, height) / maxSizeOf(gl))));
    this.#bounds = { x: 0, y: 0, w: Math.ceil(width / this.#step), h: Math.ceil(height / this.#step) };
    bindQuad(gl);
    gl.pixelStorei(gl.UNPACK_ALIGNMENT, 1);
    createTexture(gl, MASK_UNIT, gl.TEXTURE_2D, gl.LINEAR);
    const { w, h } = this.#bounds;
    const storage = isWebGL2(gl) ? gl.R8 : gl.LUMINANCE;
    gl.texImage2D(gl.TEXTURE_2D, 0, storage, w, h, 0, formatOf(gl), gl.UNSIGNED_BYTE, null);
  }

  draw(mask: RegionMask, drawing: Drawing, { size, region }: MaskView): void {
    const gl = this.#gl;
    if (gl.canvas.width !== size.width || gl.canvas.height !== size.height) Object.assign(gl.canvas, size);
    this.#upload(mask);
    const facts = factsOf(this.#source);
    const lens = effectiveLensProfileOf(drawing, facts);
    if (lens) this.#lookups.setLensProfile(lens);
    this.#setUniforms({
      ...uniformsOf(drawing, facts, { encoding: 'srgb8', isSmoothed: false }),
      uRegion: [region.x, region.y, region.w, region.h],
      uMask: MASK_UNIT,
    });
    gl.viewport(0, 0, gl.drawingBufferWidth, gl.drawingBufferHeight);
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
  }

  /** Masks share the tiles that a stroke has not touched, so only the others are written. */
  #upload(mask: RegionMask): void {
    this.#gl.activeTexture(this.#gl.TEXTURE0 + MASK_UNIT);
    for (const [key, { rect }] of this.#uploaded) if (!mask.has(key)) this.#writeTile(rect, null);
    for (const [key, tile] of mask)
      if (this.#uploaded.get(key) !== tile) this.#writeTile(tile.rect, tile.bytes);
    this.#uploaded = mask;
  }

  #writeTile(rect: PixelRect, coverage: Uint8Array | null): void {
    const [gl, step] = [this.#gl, this.#step];
    const scaled = { x: rect.x / step, y: rect.y / step, w: rect.w / step, h: rect.h / step };
    const place = intersectionOf(scaled, this.#bounds);
    if (!place) return;
    const { x, y, w, h } = place;
    const texels = new Uint8Array(w * h).map(
      (_, texel) => coverage?.[(Math.floor(texel / w) * rect.w + (texel % w)) * step] ?? 0,
    );
    gl.texSubImage2D(gl.TEXTURE_2D, 0, x, y, w, h, formatOf(gl), gl.UNSIGNED_BYTE, texels);
  }
}

const formatOf = (gl: GL) => (isWebGL2(gl) ? gl.RED : gl.LUMINANCE);
