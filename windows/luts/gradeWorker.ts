// Grades pictures beside the page, which must keep scrolling meanwhile.
import { applyLutToImageData, type CubeLut } from '../../common/video/cubeLut.ts';

const JPEG_QUALITY = 0.9;

export interface GradeRequest {
  imageUrl: string;
  lutPath: string;
  /** Sent only the first time. */
  lut?: CubeLut;
}

export type GradeAnswer = { dataUrl: string } | { error: string };

const luts = new Map<string, CubeLut>();

addEventListener('message', async ({ data: { imageUrl, lutPath, lut } }: MessageEvent<GradeRequest>) => {
  if (lut) luts.set(lutPath, lut);
  const answer: GradeAnswer = await applyLutToDataUrl(imageUrl, luts.get(lutPath)).then(
    (dataUrl) => ({ dataUrl }),
    (error) => ({ error: String(error) }),
  );
  postMessage(answer);
});

async function applyLutToDataUrl(imageUrl: string, lut: CubeLut | undefined): Promise<string> {
  const image = await createImageBitmap(await readImage(imageUrl));
  const canvas = new OffscreenCanvas(image.width, image.height);
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context || !lut) throw new Error('There is no drawing surface, or no table');
  context.drawImage(image, 0, 0);
  image.close();
  const pixels = context.getImageData(0, 0, canvas.width, canvas.height);
  applyLutToImageData(pixels, lut);
  context.putImageData(pixels, 0, 0);
  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality: JPEG_QUALITY });
  return `data:image/jpeg;base64,${(await jpeg.bytes()).toBase64()}`;
}

/** Our pages may not fetch a data URL. */
async function readImage(url: string): Promise<Blob> {
  if (!url.startsWith('data:')) return (await fetch(url)).blob();
  return new Blob([Uint8Array.fromBase64(url.slice(url.indexOf(',') + 1))]);
}
