import { clamp } from 'es-toolkit';
import type {
  ExportSaveResult,
  JpegEncodeRequest,
  JpegExport,
  JpegSaveRequest,
} from '../../common/export/exportFile.ts';
import { couldNotFitText } from '../../common/export/exportQuality.ts';
import { injectExifFromFileMetadata } from './exif/injectExif.ts';
import type { ExportHost } from './exportHost.ts';
import { colorProfileOfExport, metadataOfExport } from './exportSource.ts';
import { injectIccProfileIntoJpeg } from './iccProfile.ts';
import { withOriginalLensData } from './lensData.ts';
import { saveExport } from './saveExport.ts';

const bufferOf = ({ buffer, byteOffset, byteLength }: Uint8Array) =>
  Buffer.from(buffer, byteOffset, byteLength);

/** With the colour profile and the colour resolution that the browser's encoder gives a picture. */
export async function encodeJpeg({ width, height, pixelData, quality }: JpegEncodeRequest): Promise<Buffer> {
  // `sharp` is slow to load, so it is loaded with the first export, not at the start.
  const { default: sharp } = await import('sharp');
  const raw = { width, height, channels: 3 } as const;
  const percent = clamp(Math.round(quality * 100), 1, 100);
  return sharp(pixelData, { raw, limitInputPixels: false })
    .withIccProfile('srgb')
    .jpeg({ quality: percent, chromaSubsampling: percent === 100 ? '4:4:4' : '4:2:0' })
    .toBuffer();
}

/** The rendered JPEG with the camera's data and colour profile, as far as they can be had. */
export async function prepareJpegExportBuffer(picture: JpegExport): Promise<Buffer> {
  const meta = metadataOfExport(picture);
  const rendered = bufferOf(picture.data);
  const jpeg = meta ? injectExifFromFileMetadata(rendered, meta) : rendered;
  try {
    const profile = await colorProfileOfExport(picture);
    return profile ? injectIccProfileIntoJpeg(jpeg, profile) : jpeg;
  } catch (error) {
    console.warn('[export] ICC injection failed:', error);
    return jpeg;
  }
}

/** Under a name that is not a JPEG's, the data is written as it came. */
export async function saveToPath(host: ExportHost, request: JpegSaveRequest): Promise<ExportSaveResult> {
  const { savePath, originalPath, targetBytes } = request;
  if (request.data.length === 0) return { ok: false, error: 'The rendered picture is empty' };
  const prepared = /\.jpe?g$/i.test(savePath)
    ? await prepareJpegExportBuffer(request)
    : bufferOf(request.data);
  // Finished before the question about an existing file, so that a second, smaller try does not ask it again.
  const data = await withOriginalLensData(prepared, savePath, originalPath);
  if (targetBytes && data.length > targetBytes)
    return { ok: false, error: couldNotFitText('JPEG', targetBytes, data.length), size: data.length };
  return saveExport(host, request, async () => ({ ok: true, data }));
}
