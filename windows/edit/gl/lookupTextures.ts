/*
 * Keeps the tone curve table and two lens maps on the GPU, each on a texture unit of its own. The
 * constructor uploads the default curves and, on WebGL 2, identity maps of one texel. Each setter
 * compares its argument by identity with the one before, so changed contents must arrive as a new
 * object. Uploads go to whatever texture is bound to the unit, so nothing else may be bound there
 * in between.
 */
import {
  createLensfunIdentityMapData,
  createLensfunIdentityMapGainData,
  type LensCorrectionProfile,
} from '../../../common/edit/lens/profile.ts';
import { DEFAULT_TONE_CURVE_CHANNELS, type ToneCurveChannelPoints } from '../../../common/edit/toneCurve.ts';
import {
  buildFineToneCurveLutData,
  buildToneCurveLutData,
  needsFineToneCurveLut,
} from '../../../common/edit/toneCurveTables.ts';
import { TEXTURE_UNITS } from '../uniforms.ts';
import { createTexture, type GL, isWebGL2 } from './context.ts';

/** The small tables that the shader reads. They stay bound to their units, and are written only when they change. */
export class LookupTextures {
  readonly #gl: GL;
  #curves = DEFAULT_TONE_CURVE_CHANNELS;
  #lens: LensCorrectionProfile | null = null;
  /**
   * Width in texels of the table uploaded last. `Painter` reads it after `setToneCurves`, since a
   * new curve can change it.
   */
  toneCurveSize: number;

  constructor(gl: GL) {
    this.#gl = gl;
    createTexture(gl, TEXTURE_UNITS.toneCurve, gl.TEXTURE_2D, gl.LINEAR);
    // Nearest, because WebGL 2 filters 32-bit float textures linearly only with an extension.
    createTexture(gl, TEXTURE_UNITS.lensMapA, gl.TEXTURE_2D, gl.NEAREST);
    createTexture(gl, TEXTURE_UNITS.lensMapB, gl.TEXTURE_2D, gl.NEAREST);
    this.toneCurveSize = uploadToneCurveTexture(gl, this.#curves);
    uploadLensfunMapTexture(gl, TEXTURE_UNITS.lensMapA, createLensfunIdentityMapData(), 1);
    uploadLensfunMapTexture(gl, TEXTURE_UNITS.lensMapB, createLensfunIdentityMapGainData(), 1);
  }

  setToneCurves(curves: ToneCurveChannelPoints): void {
    if (curves === this.#curves) return;
    this.#curves = curves;
    this.toneCurveSize = uploadToneCurveTexture(this.#gl, curves);
  }

  setLensProfile(lens: LensCorrectionProfile): void {
    if (lens === this.#lens) return;
    this.#lens = lens;
    uploadLensfunMapTexture(this.#gl, TEXTURE_UNITS.lensMapA, new Float32Array(lens.mapA), lens.gridSize);
    uploadLensfunMapTexture(this.#gl, TEXTURE_UNITS.lensMapB, new Float32Array(lens.mapB), lens.gridSize);
  }
}

/** Answers the table's width. */
function uploadToneCurveTexture(gl: GL, curves: ToneCurveChannelPoints): number {
  // The fine table is stored as half floats, which WebGL 2 can filter linearly without an
  // extension.
  const isFine = isWebGL2(gl) && needsFineToneCurveLut(curves);
  const table = isFine ? buildFineToneCurveLutData(curves) : buildToneCurveLutData(curves);
  const [format, type] = isFine ? [gl.RGBA16F, gl.FLOAT] : [gl.RGBA, gl.UNSIGNED_BYTE];
  gl.activeTexture(gl.TEXTURE0 + TEXTURE_UNITS.toneCurve);
  // Each texel takes four entries of the table, so 1024 entries would make a row of 256 texels.
  gl.texImage2D(gl.TEXTURE_2D, 0, format, table.length / 4, 1, 0, gl.RGBA, type, table);
  return table.length / 4;
}

/** Fills the texture that is bound to the unit. WebGL 1 has no float textures, and so no lens correction. */
function uploadLensfunMapTexture(gl: GL, unit: number, nodes: Float32Array, gridSize: number): void {
  if (!isWebGL2(gl)) return;
  gl.activeTexture(gl.TEXTURE0 + unit);
  // `nodes` must hold at least gridSize * gridSize * 4 floats, or WebGL refuses the upload.
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA32F, gridSize, gridSize, 0, gl.RGBA, gl.FLOAT, nodes);
}
