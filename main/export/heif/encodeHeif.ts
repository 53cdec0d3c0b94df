import { messageOf } from '../../../common/base/errors.ts';
import type { HeifNativeCapability, HeifQuality } from '../../../common/export/exportFile.ts';
import { bytesOf, readHeif } from '../../containers/index.ts';
import { type ExportHost, HEIF_NEEDS_MACOS, isMac } from '../exportHost.ts';
import type { Encoded } from '../saveExport.ts';
import { buildHeifFile, type HeifContent } from './heifFile.ts';
import { COLOURS, encodeHevcFrame, type Rgb16Picture } from './hevcFrame.ts';
import { encodeWithinTarget, normalizeTargetBytes } from './sizeSearch.ts';

type HeifEncoding = Rgb16Picture & HeifQuality & Pick<HeifContent, 'colorProfile' | 'exif' | 'xmp'>;

const DEFAULT_QUALITY = 0.92;

/** By their numbers in HEVC. The profiles are Main 10, Main Still Picture and Format Range Extensions. */
const CODINGS = {
  '420': { name: '4:2:0', chroma: 1, profiles: [2, 3, 4] },
  '422': { name: '4:2:2', chroma: 2, profiles: [4] },
};

/** A whole 10-bit HEIF file of the best quality that fits the target. Rejects when ffmpeg fails. */
export function encodeKvr16ToHeic(picture: HeifEncoding): Promise<Encoded> {
  const targetBytes = normalizeTargetBytes(picture.targetBytes);
  return encodeWithinTarget(picture.quality || DEFAULT_QUALITY, targetBytes, async (quality) => {
    const frame = await encodeHevcFrame(picture, quality);
    return validated(buildHeifFile({ ...picture, frame, colour: COLOURS[picture.colorMode] }), picture);
  });
}

/** An ffmpeg whose x265 was built for 8 bits only falls back to them without failing. */
function validated(data: Buffer, { chromaSubsampling }: Rgb16Picture): Encoded {
  const { name, chroma, profiles } = CODINGS[chromaSubsampling];
  const coding = readHeif(bytesOf(data))?.coding;
  const hasTenBits = coding?.lumaBits === 10 && coding.chromaBits === 10;
  if (hasTenBits && coding.chroma === chroma && profiles.includes(coding.profile)) return { ok: true, data };
  return {
    ok: false,
    error: `Kivo HEIF export requires 10-bit ${name} output, but encoder validation failed: ${JSON.stringify(coding)}`,
  };
}

/** Finds out by encoding a tiny gradient. */
export async function probeHeifNativeSupport(host: ExportHost): Promise<HeifNativeCapability> {
  const unsupported = (error: string) => ({ supported: false, supports422: false, error });
  if (!isMac(host)) return unsupported(HEIF_NEEDS_MACOS);
  const side = 16;
  const samples = Uint16Array.from({ length: side * side * 3 }, (_, index) => Math.floor(index / 3) * 256);
  try {
    const trial = await encodeKvr16ToHeic({
      width: side,
      height: side,
      pixelData: new Uint8Array(samples.buffer),
      chromaSubsampling: '420',
      colorMode: 'sdr',
      quality: 0.8,
    });
    return trial.ok ? { supported: true, supports422: true } : unsupported(trial.error);
  } catch (error) {
    return unsupported(messageOf(error));
  }
}
