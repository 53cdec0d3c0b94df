import { withPixels } from '../../../platform/index.ts';

/** The milliseconds in which a decode from the cache gets into a texture, with nothing else done. */
export async function timeFetchAndUpload(filePath: string): Promise<number> {
  const gl = new OffscreenCanvas(1, 1).getContext('webgl2');
  const start = performance.now();
  const answer = await withPixels(window.vexaAPI.editmodeRaw16Generic(filePath));
  if (!gl || !answer.ok) throw new Error('There is nothing to upload, or nothing to upload to');
  const { width, height, pixelData } = answer;
  const samples = new Uint16Array(pixelData.buffer);
  gl.bindTexture(gl.TEXTURE_2D, gl.createTexture());
  gl.pixelStorei(gl.UNPACK_ALIGNMENT, 2);
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGB16UI, width, height, 0, gl.RGB_INTEGER, gl.UNSIGNED_SHORT, samples);
  // Waits until the GPU has taken the samples.
  if (gl.getError() !== gl.NO_ERROR) throw new Error('The upload has failed');
  const elapsed = performance.now() - start;
  gl.getExtension('WEBGL_lose_context')?.loseContext();
  return elapsed;
}
