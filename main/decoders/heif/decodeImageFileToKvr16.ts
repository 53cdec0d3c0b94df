import { isHeifPath } from '../../../common/decoding/fileKinds.ts';
import { type Kvr16Image, parseNikonSDKRaw16 } from '../kvr16.ts';
import { decodeHeifForEditing, kvr16Of } from './decodeHeifForEditing.ts';

/** A HEIF file, or a still that needs no decoder such as a TIFF, with 16 bits a sample. Null when it can't be read. */
export async function decodeImageFileToKvr16(
  filePath: string,
): Promise<{ buffer: Buffer; image: Kvr16Image; isHLG: boolean } | null> {
  try {
    const picture = isHeifPath(filePath)
      ? await decodeHeifForEditing(filePath)
      : { ok: true as const, kvr16: await kvr16Of(filePath, false), isHLG: false };
    if (!picture.ok) throw new Error(picture.error);
    const image = parseNikonSDKRaw16(picture.kvr16);
    return image && { buffer: picture.kvr16, image, isHLG: picture.isHLG };
  } catch (error) {
    console.warn(`[kvr16] ${filePath} could not be decoded:`, error);
    return null;
  }
}
