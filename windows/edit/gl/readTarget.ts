/*
 * Makes a texture with a framebuffer around it, in bytes or in floats, for drawing and reading
 * back. Both kinds go through `createTarget`, which leaves the framebuffer bound, so that draws
 * land there until another is bound. The caller owns the target and must dispose of it, which
 * deletes both objects.
 */
import type { Size } from '../../../common/base/size.ts';
import { TEXTURE_UNITS } from '../uniforms.ts';
import { createTexture, drainGlErrors, type GL, isWebGL2, throwIfLost, throwOnGlError } from './context.ts';

/** Something to draw on and read back, in place of the canvas. */
interface ReadTarget extends Disposable {
  framebuffer: WebGLFramebuffer;
}

export function createByteTarget(gl: GL, size: Size): ReadTarget {
  return createTarget(gl, size, gl.RGBA, gl.UNSIGNED_BYTE, 'render');
}

/** Of full floats: half floats would keep only 11 of the 16 bits. */
export function createFloatTarget(gl: GL, size: Size): ReadTarget {
  if (!isWebGL2(gl)) throw new Error('native HEIF export requires WebGL2 RGBA16F output');
  if (!gl.getExtension('EXT_color_buffer_float')) {
    // A lost context also answers null for an extension, so the loss is reported before the
    // extension is blamed.
    throwIfLost(gl);
    throw new Error('native HEIF export requires EXT_color_buffer_float');
  }
  return createTarget(gl, size, gl.RGBA32F, gl.FLOAT, 'native HEIF export');
}

function createTarget(gl: GL, size: Size, format: GLenum, type: GLenum, purpose: string): ReadTarget {
  // Older errors would otherwise be reported below as a failed allocation.
  drainGlErrors(gl);
  const texture = createTexture(gl, TEXTURE_UNITS.target, gl.TEXTURE_2D, gl.NEAREST);
  const framebuffer = gl.createFramebuffer();
  const dispose = () => {
    gl.deleteFramebuffer(framebuffer);
    gl.deleteTexture(texture);
  };
  try {
    gl.texImage2D(gl.TEXTURE_2D, 0, format, size.width, size.height, 0, gl.RGBA, type, null);
    gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture, 0);
    const isComplete = gl.checkFramebufferStatus(gl.FRAMEBUFFER) === gl.FRAMEBUFFER_COMPLETE;
    // Errors are thrown ahead of the status, so a lack of memory is named as such and not as an
    // incomplete framebuffer.
    throwOnGlError(gl, `${purpose} framebuffer allocation failed`);
    if (!isComplete) throw new Error(`${purpose} framebuffer is incomplete`);
    return { framebuffer, [Symbol.dispose]: dispose };
  } catch (error) {
    dispose();
    throw error;
  }
}
