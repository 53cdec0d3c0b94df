/*
 * Turns a save request away before anything is encoded when the system isn't macOS or the pixel
 * buffer doesn't match its sides. Other requests go to saveExport with a callback that gathers
 * Exif, rating and colour profile and passes them with the pixels to encodeKvr16ToHeic. Both
 * refusals come back as results, not as exceptions.
 */
import type { ExportSaveResult, HeifSaveRequest } from '../../../common/export/exportFile.ts';
import { getRating } from '../../store/index.ts';
import { exifOfPicture } from '../exif/exifOfPicture.ts';
import { type ExportHost, HEIF_NEEDS_MACOS, isMac } from '../exportHost.ts';
import { colorProfileOfExport, metadataOfExport } from '../exportSource.ts';
import { saveExport } from '../saveExport.ts';
import { encodeKvr16ToHeic } from './encodeHeif.ts';

/**
 * Three samples of 16 bits: a picture of 100 by 50 pixels must bring exactly 30,000 bytes.
 */
const BYTES_PER_PIXEL = 6;

/** Saves pixels that a window has rendered as a 10-bit HEIF file. */
export async function saveKvr16HeifPayload(
  host: ExportHost,
  request: HeifSaveRequest,
): Promise<ExportSaveResult> {
  if (!isMac(host)) return { ok: false, error: HEIF_NEEDS_MACOS };
  const { pixelData, colorMode, originalPath, chromaSubsampling = '422' } = request;
  const width = Math.max(1, Math.round(request.width));
  const height = Math.max(1, Math.round(request.height));
  const expected = width * height * BYTES_PER_PIXEL;
  if (pixelData.length !== expected)
    return {
      ok: false,
      error: `KVR16 HEIF pixel size mismatch: expected ${expected}, got ${pixelData.length}`,
    };

  return saveExport(host, request, async () => {
    const isHLG = colorMode === 'hlg';
    const meta = originalPath ? metadataOfExport(request) : null;
    // The request is spread first, so that the rounded sides and the default subsampling win over
    // its own values.
    return encodeKvr16ToHeic({
      ...request,
      width,
      height,
      chromaSubsampling,
      exif: meta ? exifOfPicture(meta, { width, height, isHLG }) : undefined,
      xmp: originalPath ? xmpWithRating(getRating(originalPath)) : undefined,
      // The camera maker's profile is an sRGB one, and would have HLG values shown as that.
      colorProfile: isHLG ? undefined : await colorProfileOfExport(request),
    });
  });
}

function xmpWithRating(rating: number): string | undefined {
  // Without a rating there is no XMP packet at all, rather than one that says zero.
  if (rating <= 0) return undefined;
  return [
    '<?xpacket begin="\uFEFF" id="W5M0MpCehiHzreSzNTczkc9d"?>',
    '<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">',
    `<rdf:Description rdf:about="" xmlns:xmp="http://ns.adobe.com/xap/1.0/" xmp:Rating="${rating}"/>`,
    '</rdf:RDF></x:xmpmeta>',
    '<?xpacket end="w"?>',
  ].join('\n');
}
