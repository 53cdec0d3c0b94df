import type { Size } from '../../../common/base/size.ts';
import { type GL, isWebGL2 } from './context.ts';

const HLG = 'rec2100-hlg';

type HalfFloatContext = WebGL2RenderingContext & {
  drawingBufferStorage(format: GLenum, width: number, height: number): void;
};

const hasBufferStorage = (gl: GL): gl is HalfFloatContext => isWebGL2(gl) && 'drawingBufferStorage' in gl;

/** Has the canvas show half floats as BT.2100 HLG. Null where the browser refuses; the canvas then shows sRGB. */
export function configureHdrOnGl(gl: GL): typeof HLG | null {
  const hasColorSpace = Reflect.has(gl, 'drawingBufferColorSpace');
  console.log(
    `[HDR] gl probe: drawingBufferStorage=${hasBufferStorage(gl)} drawingBufferColorSpace=${hasColorSpace}`,
  );
  if (!hasBufferStorage(gl) || !hasColorSpace) return null;
  if (!gl.getExtension('EXT_color_buffer_float')) {
    console.log('[HDR] EXT_color_buffer_float missing');
    return null;
  }

  const width = gl.canvas.width || gl.drawingBufferWidth;
  const height = gl.canvas.height || gl.drawingBufferHeight;
  if (!attempt('drawingBufferStorage', () => resizeHdrBuffer(gl, { width, height }))) return null;
  console.log(`[HDR] drawingBufferStorage(RGBA16F, ${width}, ${height}) ok`);

  attempt('drawingBufferColorSpace', () => Reflect.set(gl, 'drawingBufferColorSpace', HLG));
  if (String(gl.drawingBufferColorSpace) !== HLG) return null;
  console.log(`[HDR] drawingBufferColorSpace=${HLG} accepted`);
  return HLG;
}

/** Keeps the format of an HDR canvas, which may be lost when the canvas is merely given a new size. */
export function resizeHdrBuffer(gl: GL, { width, height }: Size): void {
  if (hasBufferStorage(gl)) gl.drawingBufferStorage(gl.RGBA16F, width, height);
}

function attempt(name: string, step: () => void): boolean {
  try {
    step();
    return true;
  } catch (error) {
    console.log(`[HDR] ${name} threw:`, error);
    return false;
  }
}
