import type { Rectangle } from '../../common/base/rectangle.ts';
import type { Size } from '../../common/base/size.ts';
import { DEFAULT_CROP } from '../../common/edit/crop.ts';
import type { RepairPatch } from '../../common/edit/pixelRect.ts';
import { type Drawing, type OutputSizeOptions, outputSizeOf, samplingOf } from './drawing.ts';
import {
  acquireContext,
  CONTEXT_LOST,
  type GL,
  isWebGL2,
  releaseContext,
  throwOnGlError,
} from './gl/context.ts';
import { configureHdrOnGl, resizeHdrBuffer } from './gl/hdr.ts';
import { uploadImageTexture } from './gl/imageTexture.ts';
import { Painter } from './gl/painter.ts';
import { uploadRaw16Texture } from './gl/raw16Texture.ts';
import { createByteTarget } from './gl/readTarget.ts';
import { createJpegEncoder, type JpegEncoder } from './jpegEncoder.ts';
import {
  drawForJpeg,
  drawRgb16,
  type JpegRenderResult,
  type OffscreenJob,
  type Rgb16RenderResult,
} from './offscreenOutput.ts';
import { factsOf, isRaw16, type RenderSource } from './renderSource.ts';

interface OffscreenOptions {
  repairs?: readonly RepairPatch[];
  signal?: AbortSignal;
}

interface LiveOptions {
  /** `isHdr` tells whether the browser agreed. */
  wantsHdr?: boolean;
  /** Aborts the preparation of the renderer. */
  signal?: AbortSignal;
  onLost?: () => void;
  /**
   * The context is back with its source and repairs, and the canvas has to be drawn. An upload that the loss has broken
   * off must be started again.
   */
  onRestored?: () => void;
}

interface LiveView {
  /** Of the canvas's backing store. */
  size: Size;
  /** The part of the edited picture that fills the canvas, in fractions; all of it when not given. */
  region?: Rectangle;
  /** The part of the canvas that is drawn, in fractions; the rest keeps what it shows. */
  visible?: Rectangle;
}

interface RenderOptions extends OutputSizeOptions {
  signal?: AbortSignal;
}

export interface JpegOptions extends RenderOptions {
  /** 0 to 1. */
  jpegQuality?: number;
}

interface Rgb16Options extends RenderOptions {
  /** With "kvr16-hlg" an HLG source stays HLG. All else comes out as sRGB. */
  outputMode?: 'kvr16' | 'kvr16-hlg';
}

const DEFAULT_JPEG_QUALITY = 0.92;

/**
 * Draws edits of one source at a time, on a canvas or off screen. It owns a WebGL context until it is disposed.
 * A picture that can't be drawn rightly is an error; it never comes out smaller or empty.
 */
export class EditRenderer implements Disposable {
  readonly #gl: GL;
  /** Null off screen. */
  readonly #live: LiveOptions | null;
  /** Work under way is aborted with what it depends on: the renderer, its context, its source. */
  readonly #life = new AbortController();
  #contextLife = new AbortController();
  #sourceLife = new AbortController();
  #upload = new AbortController();
  #painter: Painter;
  #isHdr = false;
  #isLost = false;
  /** Kept for a restored context. */
  #source: RenderSource | null = null;
  #repairs: readonly RepairPatch[] = [];

  /** For any number of renders from one upload. */
  static async offscreen(source: RenderSource, { repairs = [], signal }: OffscreenOptions = {}) {
    signal?.throwIfAborted();
    return new EditRenderer(new OffscreenCanvas(1, 1), null).#after(async (renderer) => {
      await renderer.setSource(source, signal);
      renderer.setRepairs(repairs);
    });
  }

  /** For a canvas that never had a context. After `dispose` the canvas is of no more use. */
  static async onCanvas(canvas: HTMLCanvasElement, options: LiveOptions = {}) {
    options.signal?.throwIfAborted();
    return new EditRenderer(canvas, options).#after(async (renderer) => {
      await renderer.#painter.programs.build();
      options.signal?.throwIfAborted();
    });
  }

  private constructor(canvas: HTMLCanvasElement | OffscreenCanvas, live: LiveOptions | null) {
    this.#gl = acquireContext(canvas);
    this.#live = live;
    this.#painter = this.#setUpContext();
    const { signal } = this.#life;
    canvas.addEventListener('webglcontextlost', (event) => this.#noteLoss(event), { signal });
    canvas.addEventListener('webglcontextrestored', () => void this.#restore(), { signal });
  }

  /** Without WebGL 2 there are no 16-bit sources, no lens correction and no HDR. */
  get isWebGL2(): boolean {
    return isWebGL2(this.#gl);
  }

  get isHdr(): boolean {
    return this.#isHdr;
  }

  get isLost(): boolean {
    return this.#isLost || this.#gl.isContextLost();
  }

  /** The longest side of a canvas. Sources and off-screen pictures may be larger. */
  get maxSize(): number {
    return this.#painter.maxSize;
  }

  /**
   * The previous source stays until this one is uploaded, and then goes with its repairs. A newer call aborts this one.
   */
  async setSource(source: RenderSource, signal?: AbortSignal): Promise<void> {
    const facts = factsOf(source);
    if (!(facts.width > 0 && facts.height > 0)) throw new Error('The picture has no size');
    this.#upload.abort();
    this.#upload = new AbortController();
    const wanted = anyOf(this.#upload.signal, this.#contextLife.signal, signal);
    const texture = await this.#textureOf(source, wanted);
    if (wanted.aborted) texture[Symbol.dispose]();
    wanted.throwIfAborted();

    this.#dropSource();
    this.#painter.setPicture({ facts, texture });
    this.#source = source;
  }

  /** Drops the source, even during its upload, and empties the canvas. Its GPU memory is kept for the next source. */
  clearSource(): void {
    this.#upload.abort();
    this.#painter.keepStorageAsSpare();
    this.#dropSource();
    this.#gl.bindFramebuffer(this.#gl.FRAMEBUFFER, null);
    this.#gl.clear(this.#gl.COLOR_BUFFER_BIT);
  }

  /** Replaces all repairs of the source. Patches that are the same objects as before cost nothing. */
  setRepairs(patches: readonly RepairPatch[]): void {
    this.#repairs = patches;
    if (!this.isLost) this.#painter.setRepairs(patches);
  }

  /** Draws on the canvas at once. False without a source, and while the context is lost. */
  draw(drawing: Drawing, { size, region = DEFAULT_CROP, visible }: LiveView): boolean {
    if (this.isLost || !this.#painter.hasPicture) return false;
    const gl = this.#gl;
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    this.#resizeCanvas(size);
    // The browser may have granted fewer pixels than the canvas asks for; it then stretches them.
    gl.viewport(0, 0, gl.drawingBufferWidth, gl.drawingBufferHeight);
    if (visible) limitDrawingTo(gl, visible);
    try {
      this.#painter.paint(
        drawing,
        { encoding: this.#isHdr ? 'hlgFloat' : 'srgb8', isSmoothed: true },
        region,
      );
    } finally {
      gl.disable(gl.SCISSOR_TEST);
    }
    return true;
  }

  /** A small picture of a live renderer's whole edit, drawn afresh in sRGB, whatever the canvas shows. */
  readPixels(drawing: Drawing, size: Size): ImageData {
    const gl = this.#gl;
    const pixels = new ImageData(size.width, size.height);
    const whole = { x: 0, y: 0, w: size.width, h: size.height };
    using surface = createByteTarget(gl, size);
    gl.bindFramebuffer(gl.FRAMEBUFFER, surface.framebuffer);
    this.#painter.paintForReading(drawing, { encoding: 'srgb8', isSmoothed: true }, size, whole);
    gl.readPixels(0, 0, size.width, size.height, gl.RGBA, gl.UNSIGNED_BYTE, pixels.data);
    throwOnGlError(gl, 'readPixels failed');
    return pixels;
  }

  async renderJpeg(drawing: Drawing, options: JpegOptions = {}): Promise<JpegRenderResult> {
    const job = this.#jobOf(drawing, options);
    const encoder = createJpegEncoder();
    await drawForJpeg(job, encoder);
    const bytes = await encoder.encode(options.jpegQuality ?? DEFAULT_JPEG_QUALITY);
    options.signal?.throwIfAborted();
    return { ...job.size, bytes };
  }

  /** Draws into an encoder that outlives the renderer. */
  async drawForJpeg(drawing: Drawing, encoder: JpegEncoder, options: RenderOptions = {}): Promise<void> {
    return drawForJpeg(this.#jobOf(drawing, options), encoder);
  }

  async renderRgb16(drawing: Drawing, options: Rgb16Options = {}): Promise<Rgb16RenderResult> {
    return drawRgb16(
      this.#jobOf(drawing, options),
      options.outputMode === 'kvr16-hlg' ? 'hlgFloat' : 'srgbFloat',
    );
  }

  dispose(): void {
    this.#life.abort();
    this.#contextLife.abort();
    this.#dropSource();
    releaseContext(this.#gl);
  }

  [Symbol.dispose](): void {
    this.dispose();
  }

  /** Disposes of a renderer whose preparation fails, since the caller never gets it. */
  async #after(prepare: (renderer: this) => Promise<void>): Promise<this> {
    try {
      await prepare(this);
      return this;
    } catch (error) {
      this.dispose();
      throw error;
    }
  }

  #setUpContext(): Painter {
    this.#contextLife = new AbortController();
    this.#isHdr = Boolean(this.#live?.wantsHdr) && configureHdrOnGl(this.#gl) !== null;
    return new Painter(this.#gl, this.#contextLife.signal);
  }

  #dropSource(): void {
    this.#sourceLife.abort();
    this.#sourceLife = new AbortController();
    this.#painter.setPicture(null);
    this.#source = null;
    this.#repairs = [];
  }

  #noteLoss(event: Event): void {
    this.#isLost = true;
    this.#contextLife.abort(new Error(CONTEXT_LOST));
    // This asks the browser for the context back.
    if (this.#live) event.preventDefault();
    this.#live?.onLost?.();
  }

  async #restore(): Promise<void> {
    try {
      this.#painter = this.#setUpContext();
      await this.#painter.programs.build();
      await this.#restoreSource();
      this.#isLost = false;
      this.#painter.setRepairs(this.#repairs);
      this.#live?.onRestored?.();
    } catch (error) {
      if (!this.#contextLife.signal.aborted)
        console.error('[EditMode] the picture could not be restored:', error);
    }
  }

  /** Gives way to a source that the caller has set, or cleared, in the meantime. */
  async #restoreSource(): Promise<void> {
    const source = this.#source;
    if (!source || this.#painter.hasPicture) return;
    const texture = await this.#textureOf(source, this.#contextLife.signal);
    if (source === this.#source && !this.#painter.hasPicture)
      this.#painter.setPicture({ facts: factsOf(source), texture });
    else texture[Symbol.dispose]();
  }

  async #textureOf(source: RenderSource, signal: AbortSignal) {
    signal.throwIfAborted();
    if (isRaw16(source)) return uploadRaw16Texture(this.#gl, source, signal, () => this.#painter.takeSpare());
    return uploadImageTexture(this.#gl, source);
  }

  #resizeCanvas({ width, height }: Size): void {
    const { canvas } = this.#gl;
    // Assigning a size empties the canvas, even the size that it has.
    if (canvas.width === width && canvas.height === height) return;
    Object.assign(canvas, { width, height });
    if (this.#isHdr) resizeHdrBuffer(this.#gl, { width, height });
  }

  #jobOf(drawing: Drawing, options: RenderOptions): OffscreenJob {
    const signal = anyOf(this.#contextLife.signal, this.#sourceLife.signal, options.signal);
    signal.throwIfAborted();
    const size = outputSizeOf(drawing, this.#painter.source, options);
    if (!(size.width > 0 && size.height > 0)) throw new Error('The crop leaves no pixels to draw');
    const sampling = samplingOf(drawing, this.#painter.source, options);
    return { painter: this.#painter, drawing, size, ...sampling, signal };
  }
}

const anyOf = (...signals: (AbortSignal | undefined)[]) =>
  AbortSignal.any(signals.filter((signal) => signal !== undefined));

function limitDrawingTo(gl: GL, { x, y, w, h }: Rectangle): void {
  const { drawingBufferWidth: width, drawingBufferHeight: height } = gl;
  const left = Math.floor(x * width);
  const bottom = Math.floor((1 - y - h) * height);
  gl.enable(gl.SCISSOR_TEST);
  gl.scissor(left, bottom, Math.ceil((x + w) * width) - left, Math.ceil((1 - y) * height) - bottom);
}
