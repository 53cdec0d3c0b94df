import type { Outcome } from '../../../common/base/outcome.ts';
import { buildKvr16InSlices } from '../kvr16.ts';
import { decodeHeif } from './decodeHeif.ts';

interface HeifForEditing {
  ok: true;
  /** 16 bits a sample: sRGB, or the HLG values of the file. */
  kvr16: Buffer;
  isHLG: boolean;
}

export async function decodeHeifForEditing(
  filePath: string,
  signal?: AbortSignal,
): Promise<Outcome<HeifForEditing>> {
  const picture = await decodeHeif(filePath, { depth: 16, signal });
  if (!picture.ok) return picture;
  if (picture.hasGaps) return { ok: false, error: 'The file is damaged' };
  const { tiff, isHLG } = picture;
  return { ok: true, kvr16: await kvr16Of(tiff, isHLG), isHLG };
}

export async function kvr16Of(tiff: Buffer | string, isHLG: boolean): Promise<Buffer> {
  // Slow to load: the application starts without it.
  const { default: sharp } = await import('sharp');
  // Its cache would keep the file open, which Windows then neither deletes nor moves to the trash.
  sharp.cache(false);
  const picture = sharp(tiff, { limitInputPixels: false, ignoreIcc: isHLG });
  const { icc } = await picture.metadata();
  // By itself, sharp turns 16-bit pictures with a profile into Display P3.
  if (icc && !isHLG) picture.withIccProfile('srgb', { attach: false });
  const samples = picture.removeAlpha().toColourspace('rgb16').raw({ depth: 'ushort' });
  const { data, info } = await samples.toBuffer({ resolveWithObject: true });
  return buildKvr16InSlices(info.width, info.height, data);
}
