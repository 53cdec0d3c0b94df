import { pauseBetweenStrips } from '../tiling.ts';

export type GL = WebGL2RenderingContext | WebGLRenderingContext;

export const isWebGL2 = (gl: GL): gl is WebGL2RenderingContext => 'texStorage3D' in gl;

const ATTRIBUTES: WebGLContextAttributes = {
  premultipliedAlpha: false,
  // A zoomed view redraws only what is visible, and the canvas may be copied at any time.
  preserveDrawingBuffer: true,
  antialias: false,
  depth: false,
};

export function acquireContext(canvas: HTMLCanvasElement | OffscreenCanvas): GL {
  const gl = canvas.getContext('webgl2', ATTRIBUTES) ?? canvas.getContext('webgl', ATTRIBUTES);
  if (gl instanceof WebGL2RenderingContext) return gl;
  if (gl instanceof WebGLRenderingContext) {
    console.warn('[EditMode] GLSL 300 es failed, falling back to GLSL 100');
    return gl;
  }
  throw new Error('The picture cannot be drawn: failed to acquire WebGL context');
}

/**
 * Frees the context with all that was made in it. Waiting for the garbage collector won't do: a page has 16
 * contexts, and the 17th takes the oldest, which may be the editor's.
 */
export function releaseContext(gl: GL): void {
  gl.getExtension('WEBGL_lose_context')?.loseContext();
}

/** The longest side of a texture or a drawing target. */
export function maxSizeOf(gl: GL): number {
  const viewport: Int32Array | null = gl.getParameter(gl.MAX_VIEWPORT_DIMS);
  const limits = [gl.getParameter(gl.MAX_TEXTURE_SIZE), gl.getParameter(gl.MAX_RENDERBUFFER_SIZE)];
  return Math.min(...[...limits, ...(viewport ?? [])].filter((limit) => limit > 0));
}

/** Discards earlier errors, before an operation whose own error matters. */
export function drainGlErrors(gl: GL): void {
  for (let reads = 0; reads < 8 && gl.getError() !== gl.NO_ERROR; reads++);
}

export const CONTEXT_LOST = 'The graphics context was lost while the picture was drawn';

export function throwIfLost(gl: GL): void {
  if (gl.isContextLost()) throw new Error(CONTEXT_LOST);
}

/** WebGL fails without a word and goes on drawing black. This waits for the GPU, so it is not for every frame. */
export function throwOnGlError(gl: GL, failure: string): void {
  const error = gl.getError();
  throwIfLost(gl);
  if (error === gl.OUT_OF_MEMORY) throw new Error(`${failure}: out of graphics memory`);
  if (error !== gl.NO_ERROR) throw new Error(`${failure}: WebGL error 0x${error.toString(16)}`);
}

/**
 * Resolves when the GPU has done all its work so far. Asking for its error then doesn't block the page. Never rejects.
 */
export async function untilGpuIsDone(gl: WebGL2RenderingContext): Promise<void> {
  const fence = gl.fenceSync(gl.SYNC_GPU_COMMANDS_COMPLETE, 0);
  if (!fence) return;
  gl.flush();
  // The state of a fence changes only between tasks.
  do await pauseBetweenStrips();
  while (gl.clientWaitSync(fence, 0, 0) === gl.TIMEOUT_EXPIRED);
  gl.deleteSync(fence);
}

/** Makes a texture whose edge pixels continue beyond it. It stays bound to the unit, and the unit stays active. */
export function createTexture(gl: GL, unit: number, target: GLenum, filter: GLenum): WebGLTexture {
  const texture = gl.createTexture();
  bindTexture(gl, unit, target, texture);
  gl.texParameteri(target, gl.TEXTURE_MIN_FILTER, filter);
  gl.texParameteri(target, gl.TEXTURE_MAG_FILTER, filter);
  gl.texParameteri(target, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
  gl.texParameteri(target, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
  return texture;
}

export function bindTexture(gl: GL, unit: number, target: GLenum, texture: WebGLTexture): void {
  gl.activeTexture(gl.TEXTURE0 + unit);
  gl.bindTexture(target, texture);
}
